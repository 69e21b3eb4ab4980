//! shader "BRELM/Toon/Avatar/VrmBlended"
//! queue 3000
//! pass Surface cull=off blend=alpha
#include "VrmSurface.part.glsl"
