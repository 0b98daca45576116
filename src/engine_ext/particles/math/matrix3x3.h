// Rotations and scalings without translation, and the conversions between the forms of a rotation. Angles are radians.
#pragma once

#include "platform/engine/object/matrix.h"
#include "src/engine_ext/particles/math/numbers.h"

namespace RRP {

using vestra::AABB;
using vestra::Mat4;
using vestra::Quaternion;

struct Matrix3x3f {
    Matrix3x3f() = default;
    explicit Matrix3x3f(const Mat4& matrix); // its upper left part

    void SetIdentity() { *this = {}; }
    void SetZero() { columns = {}; }
    void SetOrthoNormalBasis(Vec3 x, Vec3 y, Vec3 z) { columns = { x, y, z }; }
    void SetOrthoNormalBasisInverse(Vec3 x, Vec3 y, Vec3 z);
    void SetScale(Vec3 factors);
    void SetAxisAngle(Vec3 unitAxis, float angle);
    void SetFromToRotation(Vec3 unitFrom, Vec3 unitTo);

    void Scale(Vec3 factors);
    void Transpose();
    bool Invert(); // A matrix without an inverse becomes zero.
    bool InvertTranspose();
    Matrix3x3f& operator*=(float factor);
    Matrix3x3f& operator*=(const Matrix3x3f& other);
    Matrix3x3f& operator*=(const Mat4& other) { return *this *= Matrix3x3f(other); }

    float GetDeterminant() const { return columns[0].dot(columns[1].cross(columns[2])); }
    Vec3 operator*(Vec3 vector) const { return columns[0] * vector.x + columns[1] * vector.y + columns[2] * vector.z; }

    std::array<Vec3, 3> columns { { { 1, 0, 0 }, { 0, 1, 0 }, { 0, 0, 1 } } };
};

void QuaternionToMatrix(const Quaternion& rotation, Matrix3x3f& out);
void EulerToMatrix(Vec3 angles, Matrix3x3f& out); // turns about z, then x, then y
bool MatrixToEuler(const Matrix3x3f& matrix, Vec3& out); // false at the gimbal lock, where z is given as 0
bool LookRotationToMatrix(Vec3 forward, Vec3 up, Matrix3x3f& out); // false when the two span no plane
void OrthoNormalize(Matrix3x3f& matrix);
void converterMatrix(Mat4& out, const Matrix3x3f& matrix);

inline Vec3 translationOf(const Mat4& matrix) { return { matrix.m[12], matrix.m[13], matrix.m[14] }; }
void TransformAABBSlow(AABB box, const Mat4& matrix, AABB& out);

}
