//! shader "BRELM/Toon/Avatar/VrmBlended"
//! figure 3
//! queue 3000
//! pass Surface cull=off blend=alpha
#include "VrmSurface.part.glsl"
