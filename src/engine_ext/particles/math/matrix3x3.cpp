/*
 * Builds, combines and inverts 3x3 matrices held as three column vectors, and converts them to and
 * from other forms of a rotation. A matrix times a vector is a weighted sum of the columns, so a
 * matrix product transforms the right-hand columns one by one. SetOrthoNormalBasis() and its
 * inverse form are the common way to store a result; they don't check that the vectors are
 * orthonormal.
 */
#include "src/engine_ext/particles/math/matrix3x3.h"

namespace RRP {

Matrix3x3f::Matrix3x3f(const Mat4& matrix)
{
    // The 4x4 matrix is stored by columns of four, so the stride of 4 leaves out its bottom row
    // and the translation.
    for (size_t column = 0; column < 3; ++column)
        columns[column] = { matrix.m[4 * column], matrix.m[4 * column + 1], matrix.m[4 * column + 2] };
}

void Matrix3x3f::SetOrthoNormalBasisInverse(Vec3 x, Vec3 y, Vec3 z)
{
    // The vectors become rows, which is the transpose and, for an orthonormal basis, also the
    // inverse. They are passed by value, so Transpose() can hand in the columns that are being
    // overwritten.
    SetOrthoNormalBasis({ x.x, y.x, z.x }, { x.y, y.y, z.y }, { x.z, y.z, z.z });
}

void Matrix3x3f::SetScale(Vec3 factors) { SetOrthoNormalBasis({ factors.x, 0, 0 }, { 0, factors.y, 0 }, { 0, 0, factors.z }); }

void Matrix3x3f::SetAxisAngle(Vec3 unitAxis, float angle)
{
    // The axis must have length 1, or the result also stretches. A quarter turn about z gives the
    // columns (0, 1, 0), (-1, 0, 0) and (0, 0, 1).
    const auto [x, y, z] = unitAxis;
    const float c = std::cos(angle), s = std::sin(angle), t = 1 - c;
    columns[0] = { t * x * x + c, t * x * y + s * z, t * x * z - s * y };
    columns[1] = { t * x * y - s * z, t * y * y + c, t * y * z + s * x };
    columns[2] = { t * x * z + s * y, t * y * z - s * x, t * z * z + c };
}

void Matrix3x3f::SetFromToRotation(Vec3 from, Vec3 to)
{
    const float e = from.dot(to);
    // Both vectors must be unit vectors, so that e is the cosine of the angle. Near 1 their cross
    // product vanishes, and the general formula below would divide by almost zero.
    if (e > 0.999999) {
        SetIdentity();
    } else if (e < -0.999999) {
        // Opposite directions: half a turn about any axis at right angles to them.
        const bool alongX = from.y * from.y + from.z * from.z < 1e-6f;
        // Both candidates are at right angles to from; the test avoids the one whose length would
        // be close to zero. For from = (1, 0, 0), u is (0, 0, 1), w is (0, 1, 0), and the result
        // is half a turn about y.
        const Vec3 u = (alongX ? Vec3 { -from.z, 0, from.x } : Vec3 { 0, from.z, -from.y }).normalized();
        const Vec3 w = u.cross(from);
        SetOrthoNormalBasis(
            w * w.x - from * from.x - u * u.x, w * w.y - from * from.y - u * u.y, w * w.z - from * from.z - u * u.z);
    } else {
        const Vec3 v = from.cross(to), hv = v * ((1 - e) / v.dot(v));
        SetOrthoNormalBasis(hv * v.x + Vec3 { e, v.z, -v.y }, hv * v.y + Vec3 { -v.z, e, v.x }, hv * v.z + Vec3 { v.y, -v.x, e });
    }
}

void Matrix3x3f::Scale(Vec3 factors) { columns = { columns[0] * factors.x, columns[1] * factors.y, columns[2] * factors.z }; }

void Matrix3x3f::Transpose() { SetOrthoNormalBasisInverse(columns[0], columns[1], columns[2]); }

bool Matrix3x3f::Invert()
{
    const float determinant = GetDeterminant();
    // Written as a negation so that a NaN determinant also counts as having no inverse.
    if (!(std::abs(determinant) > 1e-5f)) {
        SetZero();
        return false;
    }
    const auto [x, y, z] = columns;
    // The rows of the inverse are the cross products of the columns, divided by the determinant.
    SetOrthoNormalBasisInverse(
        divided(y.cross(z), determinant), divided(z.cross(x), determinant), divided(x.cross(y), determinant));
    return true;
}

bool Matrix3x3f::InvertTranspose()
{
    const bool inverted = Invert();
    Transpose();
    return inverted;
}

Matrix3x3f& Matrix3x3f::operator*=(float factor)
{
    Scale({ factor, factor, factor });
    return *this;
}

Matrix3x3f& Matrix3x3f::operator*=(const Matrix3x3f& other)
{
    // The three products are computed before any column is stored, so a matrix may be multiplied
    // by itself. The right-hand matrix acts on a vector first.
    SetOrthoNormalBasis(*this * other.columns[0], *this * other.columns[1], *this * other.columns[2]);
    return *this;
}

void QuaternionToMatrix(const Quaternion& rotation, Matrix3x3f& out) { out = Matrix3x3f(Mat4::rotation(rotation)); }

void EulerToMatrix(Vec3 angles, Matrix3x3f& out)
{
    Matrix3x3f aboutX, aboutZ;
    aboutX.SetAxisAngle({ 1, 0, 0 }, angles.x);
    aboutZ.SetAxisAngle({ 0, 0, 1 }, angles.z);
    out.SetAxisAngle({ 0, 1, 0 }, angles.y);
    (out *= aboutX) *= aboutZ;
}

bool MatrixToEuler(const Matrix3x3f& matrix, Vec3& out)
{
    const auto inRange = [](float angle) {
        // Brings an angle into one positive turn: -1.5708 becomes 4.7124. Tiny negative values
        // stay, so that rounding noise around 0 doesn't jump to a full turn.
        return angle < -0.0001f ? angle + fullTurn : angle > 6.2830853f ? angle - fullTurn : angle;
    };
    const auto& [x, y, z] = matrix.columns;
    if (std::abs(z.y) < 0.999f) {
        // This undoes the order used in EulerToMatrix(), where z.y is minus the sine of the x
        // angle. The two functions must change together.
        out = { inRange(std::asin(-z.y)), inRange(std::atan2(z.x, z.z)), inRange(std::atan2(x.y, y.y)) };
        return true;
    }
    // With x at a quarter turn either way, y and z turn about the same axis, so the whole turn is
    // given to y.
    if (z.y < 0)
        out = { 1.5707964f, inRange(std::atan2(y.x, x.x)), 0 };
    else
        out = { 4.712389f, inRange(std::atan2(-y.x, x.x)), 0 };
    return false;
}

bool LookRotationToMatrix(Vec3 forward, Vec3 up, Matrix3x3f& out)
{
    constexpr float shortest = 1e-5f;
    const Vec3 z = directionOf(forward), side = up.cross(z);
    if (forward.length() < shortest || side.length() < shortest) {
        out.SetIdentity();
        return false;
    }
    const Vec3 x = directionOf(side), y = z.cross(x);
    // Unlike the failure above, this one leaves out as it was.
    if (!(std::abs(y.dot(y) - 1) < 1e-6f))
        return false;
    out.SetOrthoNormalBasis(x, y, z);
    return true;
}

void OrthoNormalize(Matrix3x3f& matrix) { vestra::orthonormalize(matrix.columns[0], matrix.columns[1], matrix.columns[2]); }

void converterMatrix(Mat4& out, const Matrix3x3f& matrix)
{
    const auto& [x, y, z] = matrix.columns;
    out.m = { x.x, x.y, x.z, 0, y.x, y.y, y.z, 0, z.x, z.y, z.z, 0, 0, 0, 0, 1 };
}

void TransformAABBSlow(AABB box, const Mat4& matrix, AABB& out)
{
    // A rotation can make any corner the outermost one, so all eight are transformed. The box is a
    // copy, so out may be the caller's same box.
    Vec3 corners[8];
    box.GetVertices(corners);
    out = {};
    for (const Vec3& corner : corners) {
        const Vec3 point = matrix.transformPoint(corner);
        out = { lowest(out.min, point), highest(out.max, point) };
    }
}

}
