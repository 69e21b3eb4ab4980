//! shader "BRELM/Toon/Avatar/AvatarToon Hair"
//! queue 2100
//! pass Surface mark=unmark
//! pass Outline cull=front mark=unmark
#include "HairSurface.part.glsl"
