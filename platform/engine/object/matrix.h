// Transforms in space: 4x4 matrices, rotations and boxes.
#pragma once

#include "platform/engine/object/geometry.h"

#include <array>

namespace vestra {

struct Quaternion {
    float x = 0, y = 0, z = 0, w = 1;

    static Quaternion fromAxisAngle(Vec3 axis, float radians);
    Quaternion operator*(const Quaternion& other) const;
    Quaternion conjugated() const { return { -x, -y, -z, w }; }
    Vec3 rotate(Vec3 vector) const;
    bool operator==(const Quaternion&) const = default;
};

// Column-major, as OpenGL takes it; the identity at first.
struct Mat4 {
    std::array<float, 16> m { 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1 };

    static Mat4 translation(Vec3 offset);
    static Mat4 scaling(Vec3 factors);
    static Mat4 rotation(const Quaternion& rotation);
    static Mat4 orthographic(float left, float right, float bottom, float top, float near, float far);

    Mat4 operator*(const Mat4& other) const; // `other` acts first
    Mat4 inversed() const; // the identity when there is none

    Vec3 transformPoint(Vec3 point) const;
    Vec2 transformPoint(Vec2 point) const;
    Vec3 transformDirection(Vec3 direction) const;
    Vec4 transform(Vec4 vector) const;

    // A scale of 0 on an axis gives the identity rotation about it, never NaN.
    void decompose(Vec3* scale, Quaternion* rotation, Vec3* translation) const;

    bool operator==(const Mat4&) const = default;
};

// Makes the three vectors of length 1 and at right angles, the first keeping its direction.
void orthonormalize(Vec3& first, Vec3& second, Vec3& third);

// The same transform in a plane: x' = a x + c y + tx, y' = b x + d y + ty.
struct AffineTransform {
    float a = 1, b = 0, c = 0, d = 1, tx = 0, ty = 0;

    explicit AffineTransform(const Mat4& matrix)
        : a(matrix.m[0])
        , b(matrix.m[1])
        , c(matrix.m[4])
        , d(matrix.m[5])
        , tx(matrix.m[12])
        , ty(matrix.m[13])
    {
    }
    Vec2 transformPoint(Vec2 point) const { return { a * point.x + c * point.y + tx, b * point.x + d * point.y + ty }; }
};

Rect transformRect(const Rect& rect, const Mat4& transform); // the smallest upright rectangle around it

struct AABB {
    Vec3 min { 99999, 99999, 99999 };
    Vec3 max { -99999, -99999, -99999 };

    void GetVertices(Vec3 out[8]) const;
};

}
