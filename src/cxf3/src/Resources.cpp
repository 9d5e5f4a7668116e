#define LMX_PREFIX "cc"
#include "cxf3/cxf.h"
#include "cxf3/define.h"

LMX_DEFINE_DOCUMENT(cc, Tag, CC_Tag)
LMX_DEFINE_DOCUMENT(cc, TagCollection, CC_TagCollection)
LMX_DEFINE_DOCUMENT(cc, CreationDate, CC_CreationDate)

LMX_DEFINE_DOCUMENT(cc, TargetType, CC_TargetType)
LMX_DEFINE_DOCUMENT(cc, FinishType, CC_FinishType)
LMX_DEFINE_DOCUMENT(cc, SubstrateType, CC_SubstrateType)
LMX_DEFINE_DOCUMENT(cc, Quantity, CC_Quantity)
LMX_DEFINE_DOCUMENT(cc, Height, CC_Height)
LMX_DEFINE_DOCUMENT(cc, Width, CC_Width)
LMX_DEFINE_DOCUMENT(cc, Length, CC_Length)
LMX_DEFINE_DOCUMENT(cc, Thickness, CC_Thickness)
LMX_DEFINE_DOCUMENT(cc, Gloss, CC_Gloss)
LMX_DEFINE_DOCUMENT(cc, Opacity, CC_Opacity)
LMX_DEFINE_DOCUMENT(cc, CustomAttributeString, CC_CustomAttributeString)
LMX_DEFINE_DOCUMENT(cc, CustomAttributeValue, CC_CustomAttributeValue)
LMX_DEFINE(cc, ImageType, CC_ImageType)
LMX_DEFINE_ENTRY_POINTS(cc, Image)
LMX_DEFINE_DOCUMENT(cc, PhysicalAttributes, CC_PhysicalAttributes)

LMX_DEFINE(cc, ProfileFile, CC_ProfileFile)
LMX_DEFINE_CHOICE(cc, ProfileChoice, CC_ProfileChoice)
LMX_DEFINE_CHOICE(cc, ValueChoice, CC_ValueChoice)
LMX_DEFINE(cc, Parameters, CC_Parameters)
LMX_DEFINE(cc, ProfileType, CC_ProfileType)
LMX_DEFINE_ENTRY_POINTS(cc, Profile)
LMX_DEFINE_DOCUMENT(cc, ProfileCollection, CC_ProfileCollection)

LMX_DEFINE_DOCUMENT(cc, Object, CC_Object)
LMX_DEFINE_DOCUMENT(cc, ObjectCollection, CC_ObjectCollection)
LMX_DEFINE_DOCUMENT(cc, FileInformation, CC_FileInformation)
LMX_DEFINE_DOCUMENT(cc, Resources, CC_Resources)
LMX_DEFINE_DOCUMENT(cc, CxF, CC_CxF)
