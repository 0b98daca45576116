// Points, sizes, rectangles and colours. Floats, y up, everything 0 at first.
#pragma once

#include <cmath>
#include <cstdint>

namespace vestra {

// Supplies plain value types for geometry and colour, whose operators return new values and leave
// their operands alone, apart from the compound assignments. Those are written with the plain
// operators, so the arithmetic stands in one place. A rectangle stores an origin and a size; its
// edges are derived from them, and the tests for containment and overlap compare those edges.
// Equality is exact, component by component, so values that differ by rounding are unequal.
struct Vec2 {
    float x = 0, y = 0;

    Vec2 operator+(Vec2 other) const { return { x + other.x, y + other.y }; }
    Vec2 operator-(Vec2 other) const { return { x - other.x, y - other.y }; }
    Vec2 operator*(float factor) const { return { x * factor, y * factor }; }
    Vec2 operator/(float divisor) const { return { x / divisor, y / divisor }; }
    Vec2 operator-() const { return { -x, -y }; }
    Vec2& operator+=(Vec2 other) { return *this = *this + other; }
    Vec2& operator-=(Vec2 other) { return *this = *this - other; }
    Vec2& operator*=(float factor) { return *this = *this * factor; }
    bool operator==(const Vec2&) const = default;

    float dot(Vec2 other) const { return x * other.x + y * other.y; }
    // The z of the cross product in space: positive when the other vector lies counter-clockwise
    // of this one, as (1,0) with (0,1) gives 1.
    float cross(Vec2 other) const { return x * other.y - y * other.x; }
    float lengthSquared() const { return dot(*this); }
    float length() const { return std::sqrt(lengthSquared()); }
    float distance(Vec2 other) const { return (*this - other).length(); }
    // A vector of length 0 comes back as it is, since dividing by its length would give NaN.
    Vec2 normalized() const { return length() > 0 ? *this / length() : *this; }
    // The share is not clamped: between 10 and 20, a share of 0.5 gives 15 and one of 1.5 gives
    // 25.
    Vec2 lerp(Vec2 other, float share) const { return *this + (other - *this) * share; }
};

struct Vec3 {
    float x = 0, y = 0, z = 0;

    Vec3 operator+(Vec3 other) const { return { x + other.x, y + other.y, z + other.z }; }
    Vec3 operator-(Vec3 other) const { return { x - other.x, y - other.y, z - other.z }; }
    Vec3 operator*(float factor) const { return { x * factor, y * factor, z * factor }; }
    Vec3 operator-() const { return { -x, -y, -z }; }
    Vec3& operator+=(Vec3 other) { return *this = *this + other; }
    Vec3& operator-=(Vec3 other) { return *this = *this - other; }
    Vec3& operator*=(float factor) { return *this = *this * factor; }
    bool operator==(const Vec3&) const = default;

    float dot(Vec3 other) const { return x * other.x + y * other.y + z * other.z; }
    // Order matters: x cross y gives z, and y cross x gives -z.
    Vec3 cross(Vec3 other) const { return { y * other.z - z * other.y, z * other.x - x * other.z, x * other.y - y * other.x }; }
    float length() const { return std::sqrt(dot(*this)); }
    float distance(Vec3 other) const { return (*this - other).length(); }
    Vec3 normalized() const { return length() > 0 ? *this * (1 / length()) : *this; }
};

struct Vec4 {
    float x = 0, y = 0, z = 0, w = 0;
    bool operator==(const Vec4&) const = default;
};

struct Size {
    float width = 0, height = 0;

    Size operator*(float factor) const { return { width * factor, height * factor }; }
    bool operator==(const Size&) const = default;
};

// Sizes should not be negative: with a width of -2 the right edge lies left of the left one, and
// containsPoint finds nothing.
struct Rect {
    Vec2 origin;
    Size size;

    Rect() = default;
    Rect(Vec2 origin, Size size) : origin(origin), size(size) { }
    Rect(float x, float y, float width, float height) : Rect({ x, y }, { width, height }) { }

    float getMinX() const { return origin.x; }
    float getMidX() const { return origin.x + size.width / 2; }
    float getMaxX() const { return origin.x + size.width; }
    float getMinY() const { return origin.y; }
    float getMidY() const { return origin.y + size.height / 2; }
    float getMaxY() const { return origin.y + size.height; }

    // Edges belong to the rectangle.
    bool containsPoint(Vec2 point) const
    {
        return point.x >= getMinX() && point.x <= getMaxX() && point.y >= getMinY() && point.y <= getMaxY();
    }
    bool intersectsRect(const Rect& other) const
    {
        // Two spans meet when each starts no later than the other ends. Touching is enough: 0 to 2
        // and 2 to 5 share the edge 2.
        return getMinX() <= other.getMaxX() && other.getMinX() <= getMaxX() && getMinY() <= other.getMaxY()
            && other.getMinY() <= getMaxY();
    }
    Rect unionWithRect(const Rect& other) const;
    bool operator==(const Rect&) const = default;
};

struct Color3B {
    uint8_t r = 0, g = 0, b = 0;

    static const Color3B WHITE, BLACK;
    bool operator==(const Color3B&) const = default;
};

struct Color4B {
    uint8_t r = 0, g = 0, b = 0, a = 0;

    Color4B() = default;
    Color4B(uint8_t r, uint8_t g, uint8_t b, uint8_t a) : r(r), g(g), b(b), a(a) { }
    // Explicit, so a Color3B does not become a Color4B unasked; it is opaque unless an alpha is
    // given.
    explicit Color4B(Color3B color, uint8_t a = 255) : Color4B(color.r, color.g, color.b, a) { }
    static const Color4B WHITE, BLACK;
    bool operator==(const Color4B&) const = default;
};

// The named colours use 0 to 1 here, not 0 to 255. Three values in braces leave the alpha at 0, so
// opaque colours need the fourth.
struct Color4F {
    float r = 0, g = 0, b = 0, a = 0;

    static const Color4F RED, GREEN, BLUE, YELLOW, BLACK, WHITE, GRAY;
    bool operator==(const Color4F&) const = default;
};

// The factor is pi / 180, so 180 degrees give about 3.14159.
inline constexpr float degreesToRadians(float degrees) { return degrees * 0.01745329252f; }
inline constexpr float radiansToDegrees(float radians) { return radians * 57.29577951f; }

}
