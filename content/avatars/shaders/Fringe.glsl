//! shader "BRELM/Toon/Avatar/AvatarToon Fringe"
//! figure 3
//! queue 2100
//! pass Surface mark=unmark
//! pass Outline cull=front mark=unmark
//! pass Shade cull=off blend=multiply mark=marked
#include "HairSurface.part.glsl"
