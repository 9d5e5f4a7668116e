#pragma once

#include "documents/Records.h"
#include "params/ProfileParams.h"

// Parameter objects as documents keep them: the values of their kind by name. Unknown names are passed over, missing
// ones leave the usual value; one that makes no sense is refused with status 44.
void store(const _YKProfileParams& params, records::Parameters& record);
void restore(const records::Parameters& record, _YKProfileParams& params);
