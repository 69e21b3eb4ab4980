//! shader "BRELM/Toon/Avatar/VrmSolid"
//! pass Surface cull=off
//! pass Outline cull=front
#define SOLID
#include "VrmSurface.part.glsl"
