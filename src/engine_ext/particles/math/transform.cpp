/*
 * Derives a node's position, rotation and scale in the world from its own values and those of its
 * ancestors. GetWorldScaleLossy() reads GetWorldScale(), which removes the result of GetRotation()
 * from that of GetWorldRotationAndScale().
 */
#include "src/engine_ext/particles/math/transform.h"

#include "platform/engine/scene/node.h"

namespace RRP::Transform {

Mat4 GetLocalToWorldMatrix(const vestra::Node& node) { return node.nodeToWorld(); }

Mat4 GetLocalToWorldMatrixNoScale(const vestra::Node& node)
{
    Quaternion rotation;
    Vec3 translation;
    // Rebuilding the matrix from these two parts is what drops the scale.
    node.nodeToWorld().decompose(nullptr, &rotation, &translation);
    return Mat4::translation(translation) * Mat4::rotation(rotation);
}

Vec3 GetPosition(const vestra::Node& node) { return translationOf(node.nodeToWorld()); }

Quaternion GetRotation(const vestra::Node& node)
{
    Quaternion rotation = node.getRotationQuaternion();
    // Each ancestor is multiplied on the left, so the node's own rotation acts first and the
    // root's last.
    for (const vestra::Node* ancestor = node.getParent(); ancestor; ancestor = ancestor->getParent())
        rotation = ancestor->getRotationQuaternion() * rotation;
    return rotation;
}

Matrix3x3f GetWorldRotationAndScale(const vestra::Node& node)
{
    Matrix3x3f own;
    QuaternionToMatrix(node.getRotationQuaternion(), own);
    own.Scale({ node.getScaleX(), node.getScaleY(), node.getScaleZ() });
    return node.getParent() ? GetWorldRotationAndScale(*node.getParent()) *= own : own;
}

Matrix3x3f GetWorldScale(const vestra::Node& node)
{
    Matrix3x3f turnedBack;
    // The conjugate of a unit quaternion is its inverse. For a node without a parent the rotation
    // cancels and exactly its scale remains, up to rounding.
    QuaternionToMatrix(GetRotation(node).conjugated(), turnedBack);
    return turnedBack *= GetWorldRotationAndScale(node);
}

Vec3 GetWorldScaleLossy(const vestra::Node& node)
{
    const auto [x, y, z] = GetWorldScale(node).columns;
    return { x.x, y.y, z.z };
}

}
