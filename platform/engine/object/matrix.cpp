/*
 * Does the arithmetic of rotations and 4x4 matrices, and takes a matrix apart into scale, rotation
 * and translation. Matrices multiply column vectors, so the translation sits in elements 12 to 14
 * and the first three columns are the transformed axes. Mat4::rotation fills those columns by
 * turning the unit axes with Quaternion::rotate; decompose goes the other way and reads the axes
 * back. A change of layout would have to reach all of these together.
 */
#include "platform/engine/object/matrix.h"

#include <algorithm>

namespace vestra {

// The axis may have any length but 0. Half the angle is used because a rotation applies the
// quaternion on both sides: 90 degrees about z give z and w of about 0.707.
Quaternion Quaternion::fromAxisAngle(Vec3 axis, float radians)
{
    Vec3 part = axis.normalized() * std::sin(radians / 2);
    return { part.x, part.y, part.z, std::cos(radians / 2) };
}

// As with matrices, the right factor acts first, so swapping the factors changes the result.
Quaternion Quaternion::operator*(const Quaternion& other) const
{
    return {
        w * other.x + x * other.w + y * other.z - z * other.y,
        w * other.y - x * other.z + y * other.w + z * other.x,
        w * other.z + x * other.y - y * other.x + z * other.w,
        w * other.w - x * other.x - y * other.y - z * other.z,
    };
}

// Equals q v q* without two full products, but only for a quaternion of length 1; another length
// would distort the vector.
Vec3 Quaternion::rotate(Vec3 vector) const
{
    Vec3 axis { x, y, z };
    Vec3 twice = axis.cross(vector) * 2;
    return vector + twice * w + axis.cross(twice);
}

Mat4 Mat4::translation(Vec3 offset)
{
    Mat4 result;
    result.m[12] = offset.x;
    result.m[13] = offset.y;
    result.m[14] = offset.z;
    return result;
}

Mat4 Mat4::scaling(Vec3 factors)
{
    Mat4 result;
    result.m[0] = factors.x;
    result.m[5] = factors.y;
    result.m[10] = factors.z;
    return result;
}

Mat4 Mat4::rotation(const Quaternion& rotation)
{
    Mat4 result;
    const Vec3 axes[] = { rotation.rotate({ 1, 0, 0 }), rotation.rotate({ 0, 1, 0 }), rotation.rotate({ 0, 0, 1 }) };
    for (int column = 0; column < 3; ++column) {
        result.m[column * 4] = axes[column].x;
        result.m[column * 4 + 1] = axes[column].y;
        result.m[column * 4 + 2] = axes[column].z;
    }
    return result;
}

// Maps the box to -1 to 1 on each axis; with left 0 and right 800, x = 800 becomes 1. The z sign
// flips because the view looks along negative z: -near becomes -1 and -far becomes 1. Opposite
// sides must differ, or the division fails.
Mat4 Mat4::orthographic(float left, float right, float bottom, float top, float near, float far)
{
    Mat4 result;
    result.m[0] = 2 / (right - left);
    result.m[5] = 2 / (top - bottom);
    result.m[10] = -2 / (far - near);
    result.m[12] = -(right + left) / (right - left);
    result.m[13] = -(top + bottom) / (top - bottom);
    result.m[14] = -(far + near) / (far - near);
    return result;
}

Mat4 Mat4::operator*(const Mat4& other) const
{
    Mat4 result;
    for (int column = 0; column < 16; column += 4) {
        for (int row = 0; row < 4; ++row) {
            // Column by column, this is the left matrix applied to a column of the right one.
            result.m[column + row] = m[row] * other.m[column] + m[4 + row] * other.m[column + 1]
                + m[8 + row] * other.m[column + 2] + m[12 + row] * other.m[column + 3];
        }
    }
    return result;
}

Mat4 Mat4::inversed() const
{
    // By the 2x2 minors of the upper and the lower half.
    const float a0 = m[0] * m[5] - m[1] * m[4], a1 = m[0] * m[6] - m[2] * m[4], a2 = m[0] * m[7] - m[3] * m[4];
    const float a3 = m[1] * m[6] - m[2] * m[5], a4 = m[1] * m[7] - m[3] * m[5], a5 = m[2] * m[7] - m[3] * m[6];
    const float b0 = m[8] * m[13] - m[9] * m[12], b1 = m[8] * m[14] - m[10] * m[12], b2 = m[8] * m[15] - m[11] * m[12];
    const float b3 = m[9] * m[14] - m[10] * m[13], b4 = m[9] * m[15] - m[11] * m[13], b5 = m[10] * m[15] - m[11] * m[14];

    const float determinant = a0 * b5 - a1 * b4 + a2 * b3 + a3 * b2 - a4 * b1 + a5 * b0;
    // The second test catches a determinant whose reciprocal overflows, such as 1e-39, and also
    // NaN.
    if (determinant == 0 || !std::isfinite(1 / determinant))
        return {};

    Mat4 result { {
        m[5] * b5 - m[6] * b4 + m[7] * b3,
        -m[1] * b5 + m[2] * b4 - m[3] * b3,
        m[13] * a5 - m[14] * a4 + m[15] * a3,
        -m[9] * a5 + m[10] * a4 - m[11] * a3,
        -m[4] * b5 + m[6] * b2 - m[7] * b1,
        m[0] * b5 - m[2] * b2 + m[3] * b1,
        -m[12] * a5 + m[14] * a2 - m[15] * a1,
        m[8] * a5 - m[10] * a2 + m[11] * a1,
        m[4] * b4 - m[5] * b2 + m[7] * b0,
        -m[0] * b4 + m[1] * b2 - m[3] * b0,
        m[12] * a4 - m[13] * a2 + m[15] * a0,
        -m[8] * a4 + m[9] * a2 - m[11] * a0,
        -m[4] * b3 + m[5] * b1 - m[6] * b0,
        m[0] * b3 - m[1] * b1 + m[2] * b0,
        -m[12] * a3 + m[13] * a1 - m[14] * a0,
        m[8] * a3 - m[9] * a1 + m[10] * a0,
    } };
    for (float& value : result.m)
        value /= determinant;
    return result;
}

// The resulting w is dropped without a division, so this suits matrices whose last row is 0, 0, 0,
// 1.
Vec3 Mat4::transformPoint(Vec3 point) const
{
    Vec4 result = transform({ point.x, point.y, point.z, 1 });
    return { result.x, result.y, result.z };
}

Vec2 Mat4::transformPoint(Vec2 point) const
{
    return { m[0] * point.x + m[4] * point.y + m[12], m[1] * point.x + m[5] * point.y + m[13] };
}

Vec3 Mat4::transformDirection(Vec3 direction) const
{
    // With w = 0 the translation drops out; scaling still applies, so the length may change.
    Vec4 result = transform({ direction.x, direction.y, direction.z, 0 });
    return { result.x, result.y, result.z };
}

Vec4 Mat4::transform(Vec4 v) const
{
    return {
        m[0] * v.x + m[4] * v.y + m[8] * v.z + m[12] * v.w,
        m[1] * v.x + m[5] * v.y + m[9] * v.z + m[13] * v.w,
        m[2] * v.x + m[6] * v.y + m[10] * v.z + m[14] * v.w,
        m[3] * v.x + m[7] * v.y + m[11] * v.z + m[15] * v.w,
    };
}

// Any of the three pointers may be null. Shear is not reported: it is only removed from the axes
// before the rotation is read.
void Mat4::decompose(Vec3* scale, Quaternion* rotation, Vec3* translation) const
{
    if (translation)
        *translation = { m[12], m[13], m[14] };

    Vec3 x { m[0], m[1], m[2] }, y { m[4], m[5], m[6] }, z { m[8], m[9], m[10] };
    Vec3 lengths { x.length(), y.length(), z.length() };
    // A negative triple product means a mirrored frame. The negative length turns z round in the
    // division below. Which axis was mirrored is lost: a scale of (-1,1,1) comes back as (1,1,-1)
    // with half a turn about y.
    if (x.cross(y).dot(z) < 0)
        lengths.z = -lengths.z; // a mirrored frame has no rotation
    if (scale)
        *scale = lengths;
    if (!rotation)
        return;

    // An axis without length takes the direction that the others leave it.
    constexpr float smallest = 1e-12f;
    bool hasX = lengths.x > smallest, hasY = lengths.y > smallest, hasZ = std::abs(lengths.z) > smallest;
    // One missing axis follows from the other two by a cross product; with two missing the
    // direction is open, so the identity is returned.
    if (hasX + hasY + hasZ < 2) {
        *rotation = {};
        return;
    }
    if (hasX)
        x *= 1 / lengths.x;
    if (hasY)
        y *= 1 / lengths.y;
    if (hasZ)
        z *= 1 / lengths.z;
    // The three cross products keep the cyclic order x, y, z, so the completed frame stays
    // right-handed.
    if (!hasX)
        x = y.cross(z);
    if (!hasY)
        y = z.cross(x);
    if (!hasZ)
        z = x.cross(y);
    // The formulas below hold only for a pure rotation, so shear and rounding must go first.
    orthonormalize(x, y, z);

    // From the largest of the four components, so that the root never loses its digits.
    const float trace = x.x + y.y + z.z;
    // The trace plus 1 is 4w², which makes s equal to 4w. For the identity the trace is 3, s is 4
    // and w is 1.
    if (trace > 0) {
        float s = std::sqrt(trace + 1) * 2;
        *rotation = { (y.z - z.y) / s, (z.x - x.z) / s, (x.y - y.x) / s, s / 4 };
    } else if (x.x > y.y && x.x > z.z) {
        // Here s is 4x. Half a turn about x has trace -1 and w = 0, so dividing by 4w would fail,
        // while s is 4 and x is 1.
        float s = std::sqrt(1 + x.x - y.y - z.z) * 2;
        *rotation = { s / 4, (y.x + x.y) / s, (z.x + x.z) / s, (y.z - z.y) / s };
    } else if (y.y > z.z) {
        float s = std::sqrt(1 + y.y - x.x - z.z) * 2;
        *rotation = { (y.x + x.y) / s, s / 4, (z.y + y.z) / s, (z.x - x.z) / s };
    } else {
        float s = std::sqrt(1 + z.z - x.x - y.y) * 2;
        *rotation = { (z.x + x.z) / s, (z.y + y.z) / s, s / 4, (x.y - y.x) / s };
    }
}

void orthonormalize(Vec3& first, Vec3& second, Vec3& third)
{
    first = first.normalized();
    // Taking away the share along the first vector leaves the part at right angles to it. A second
    // vector parallel to the first would leave nothing to normalise.
    second = (second - first * second.dot(first)).normalized();
    third = (third - first * third.dot(first) - second * third.dot(second)).normalized();
}

Rect transformRect(const Rect& rect, const Mat4& transform)
{
    const Vec2 corners[] = { { rect.getMinX(), rect.getMinY() }, { rect.getMaxX(), rect.getMinY() },
        { rect.getMinX(), rect.getMaxY() }, { rect.getMaxX(), rect.getMaxY() } };
    // Starts from a real corner, since starting from 0 would stretch the result to the origin. All
    // four corners count because a rotation can make any of them the outermost: a unit square
    // turned by 45 degrees gets sides of about 1.414.
    Vec2 low = transform.transformPoint(corners[0]), high = low;
    for (Vec2 corner : corners) {
        Vec2 point = transform.transformPoint(corner);
        low = { std::min(low.x, point.x), std::min(low.y, point.y) };
        high = { std::max(high.x, point.x), std::max(high.y, point.y) };
    }
    return { low.x, low.y, high.x - low.x, high.y - low.y };
}

// The caller provides room for eight corners. The order is fixed, so code that indexes them can
// rely on 0 to 3 having max.z and 4 to 7 min.z.
void AABB::GetVertices(Vec3 out[8]) const
{
    // The front face from the upper left, counter-clockwise; then the back face, clockwise as seen from the front.
    out[0] = { min.x, max.y, max.z };
    out[1] = { min.x, min.y, max.z };
    out[2] = { max.x, min.y, max.z };
    out[3] = { max.x, max.y, max.z };
    out[4] = { max.x, max.y, min.z };
    out[5] = { max.x, min.y, min.z };
    out[6] = { min.x, min.y, min.z };
    out[7] = { min.x, max.y, min.z };
}

}
