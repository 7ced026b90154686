// What the programs are told for each drawing, in the layout that the GPU reads. Programs.cpp has the same lists.
#pragma once

#include "platform/engine/Maths.h"

namespace engine {

inline constexpr int kMostBones = 32;

// Once for each camera.
struct FrameBlock {
    Matrix viewProjection;   // from the eye's place, not the world's: far from its middle depths would be too coarse
    Matrix shadowProjection; // from the world to the shadow map: x, y and depth from 0 to 1
    Vector3 eye;
    float perspective = 1; // 0: orthographic
    Vector3 forward;
    float shadowStep = 0; // one pixel of the shadow map
    Vector3 ambientSky;
    float shadowOffset = 0; // along the normal, so that faces don't shade themselves
    Vector3 ambientEquator;
    float unused1 = 0;
    Vector3 ambientGround;
    float unused2 = 0;
};

// For each renderer.
struct ObjectBlock {
    Vector4 toWorld[3]; // rows of its matrix
    Vector4 lightmapPlace;
    Vector3 sunDirection; // to the light
    float unused1 = 0;
    Vector3 sunColor;
    float unused2 = 0;
    Vector4 lampPlace[2]; // w: 1 / range
    Vector4 lampColor[2];
    Vector4 modelRotation{0, 0, 0, 1};
    float shear = 0, shrink = 0; // of height in the world
    float handedness = 1;        // -1: mirrored
    float unused3 = 0;
};

// For each pass of a material.
struct MaterialBlock {
    Vector4 color;
    Vector4 texturePlace; // scale and offset
    Vector3 addColor;
    float outlineMask = 0;
    Vector3 rimColor;
    float rimPower = 1;
    Vector3 ambientTint;
    float hullWidth = 0;     // how far the outline's hull is pushed out
    Vector3 ownSunDirection; // to the light
    float hasOwnSunDirection = 0;
    Vector3 ownSunColor;
    float hasOwnSunColor = 0;
    Vector3 secondDirection; // to the light
    float hasHalfVector = 0;
    Vector3 secondColor;
    float textureBias = 0;
    Vector3 halfVector;
    float alphaScale = 0; // alpha = that of the base * scale + base value
    Vector3 metalTint;
    float alphaBase = 1;
    Vector3 fogColor;
    float fogSlope = 0; // share of the object's own colour = distance * slope + start
    Vector3 selection;  // centre x, z and radius of the bright circle; radius 0: none
    float fogStart = 1;
};

// For each skinned renderer: where each bone has taken its part of the mesh from the bind pose.
struct BonesBlock {
    Vector4 places[kMostBones];
    Vector4 rotations[kMostBones];
};

} // namespace engine
