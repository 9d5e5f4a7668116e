// Generates the definitions of the record classes from their member lists with LMX's macros.
#define LMX_PREFIX "refrax"
#include "documents/Records.h"

#include <cxf3/define.h>

LMX_DEFINE(records, Attribute, RECORDS_Attribute)
LMX_DEFINE(records, Colors, RECORDS_Colors)
LMX_DEFINE(records, Parameters, RECORDS_Parameters)
LMX_DEFINE_DOCUMENT(records, Refrax, RECORDS_Refrax)
