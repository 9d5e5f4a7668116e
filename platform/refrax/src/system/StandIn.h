#pragma once

#include <refrax/stand_in.h>

const refrax::StandIn* standIn(); // usually null
