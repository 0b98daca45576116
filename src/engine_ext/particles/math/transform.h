// A node's place in the world, in the forms that the simulation needs.
#pragma once

#include "src/engine_ext/particles/math/matrix3x3.h"

namespace vestra {
class Node;
}

namespace RRP::Transform {

Mat4 GetLocalToWorldMatrix(const vestra::Node& node);
Mat4 GetLocalToWorldMatrixNoScale(const vestra::Node& node);
Vec3 GetPosition(const vestra::Node& node);
Quaternion GetRotation(const vestra::Node& node);
Matrix3x3f GetWorldRotationAndScale(const vestra::Node& node);
Matrix3x3f GetWorldScale(const vestra::Node& node);
Vec3 GetWorldScaleLossy(const vestra::Node& node); // without the shear that turned and stretched ancestors cause

}
