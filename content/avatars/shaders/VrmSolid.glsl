//! shader "BRELM/Toon/Avatar/VrmSolid"
//! figure 3
//! pass Surface cull=off
//! pass Outline cull=front
#define SOLID
#include "VrmSurface.part.glsl"
