// Space and colours. Left-handed: x right, y up, z forward; one unit is a metre, a tile, a grid cell. Angles are in
// degrees: yaw turns +z towards +x, a positive pitch looks down.
#pragma once

#include <cmath>
#include <cstdint>

namespace engine {

inline constexpr float kPi = 3.14159265358979f;
inline constexpr float kRadians = kPi / 180; // times degrees
// What counts as nothing. A normal number: 1 divided by it is finite on every processor.
inline constexpr float kSmallest = 1.17549435e-38f;

template<class T>
constexpr T clamp(T value, T low, T high) {
    return value < low ? low : high < value ? high : value;
}
constexpr float clamp01(float value) { return clamp(value, 0.0f, 1.0f); }
constexpr float sign(float value) { return value < 0 ? -1.0f : 1.0f; } // of 0: 1
constexpr float lerp(float a, float b, float t) { return a + (b - a) * clamp01(t); }
float moveTowards(float current, float target, float largestStep);
float pingPong(float value, float length); // runs up to length and back again

struct Vector2 {
    float x = 0, y = 0;

    constexpr Vector2 operator+(Vector2 b) const { return {x + b.x, y + b.y}; }
    constexpr Vector2 operator-(Vector2 b) const { return {x - b.x, y - b.y}; }
    constexpr Vector2 operator*(float s) const { return {x * s, y * s}; }
    constexpr Vector2 operator/(float s) const { return {x / s, y / s}; }
    constexpr Vector2 operator-() const { return {-x, -y}; }
    constexpr Vector2& operator+=(Vector2 b) { return *this = *this + b; }
    constexpr Vector2& operator-=(Vector2 b) { return *this = *this - b; }
    constexpr Vector2& operator*=(float s) { return *this = *this * s; }

    constexpr float lengthSquared() const { return x * x + y * y; }
    float length() const { return std::sqrt(lengthSquared()); }
    Vector2 normalized() const; // zero for lengths up to 0.00001
};

struct Vector3 {
    float x = 0, y = 0, z = 0;

    constexpr Vector3 operator+(const Vector3& b) const { return {x + b.x, y + b.y, z + b.z}; }
    constexpr Vector3 operator-(const Vector3& b) const { return {x - b.x, y - b.y, z - b.z}; }
    constexpr Vector3 operator*(float s) const { return {x * s, y * s, z * s}; }
    constexpr Vector3 operator/(float s) const { return {x / s, y / s, z / s}; }
    constexpr Vector3 operator-() const { return {-x, -y, -z}; }
    constexpr Vector3& operator+=(const Vector3& b) { return *this = *this + b; }
    constexpr Vector3& operator-=(const Vector3& b) { return *this = *this - b; }
    constexpr Vector3& operator*=(float s) { return *this = *this * s; }

    constexpr float lengthSquared() const { return x * x + y * y + z * z; }
    float length() const { return std::sqrt(lengthSquared()); }
    Vector3 normalized() const; // zero for lengths up to 0.00001

    static const Vector3 zero, one, right, up, forward;
};

inline constexpr Vector3 Vector3::zero{0, 0, 0};
inline constexpr Vector3 Vector3::one{1, 1, 1};
inline constexpr Vector3 Vector3::right{1, 0, 0};
inline constexpr Vector3 Vector3::up{0, 1, 0};
inline constexpr Vector3 Vector3::forward{0, 0, 1};

struct Vector4 {
    float x = 0, y = 0, z = 0, w = 0;

    constexpr Vector4() = default;
    constexpr Vector4(float x, float y, float z, float w) : x(x), y(y), z(z), w(w) {}
    constexpr Vector4(const Vector3& v, float w) : x(v.x), y(v.y), z(v.z), w(w) {}

    constexpr Vector4 operator+(const Vector4& b) const { return {x + b.x, y + b.y, z + b.z, w + b.w}; }
    constexpr Vector4 operator-(const Vector4& b) const { return {x - b.x, y - b.y, z - b.z, w - b.w}; }
    constexpr Vector4 operator*(float s) const { return {x * s, y * s, z * s, w * s}; }
    constexpr Vector4 operator-() const { return {-x, -y, -z, -w}; }
    constexpr Vector3 xyz() const { return {x, y, z}; }
};

constexpr float dot(Vector2 a, Vector2 b) { return a.x * b.x + a.y * b.y; }
constexpr float dot(const Vector3& a, const Vector3& b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
constexpr float dot(const Vector4& a, const Vector4& b) { return a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w; }
constexpr Vector3 cross(const Vector3& a, const Vector3& b) {
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}
// Component by component.
constexpr Vector3 scale(const Vector3& a, const Vector3& b) { return {a.x * b.x, a.y * b.y, a.z * b.z}; }

// Near enough to be the same place.
constexpr bool operator==(Vector2 a, Vector2 b) { return (a - b).lengthSquared() < 1e-10f; }
constexpr bool operator==(const Vector3& a, const Vector3& b) { return (a - b).lengthSquared() < 1e-10f; }
constexpr bool operator==(const Vector4& a, const Vector4& b) { return dot(a - b, a - b) < 1e-10f; }

inline float distance(const Vector3& a, const Vector3& b) { return (a - b).length(); }
constexpr Vector2 lerp(Vector2 a, Vector2 b, float t) { return a + (b - a) * clamp01(t); }
constexpr Vector3 lerp(const Vector3& a, const Vector3& b, float t) { return a + (b - a) * clamp01(t); }
Vector2 moveTowards(Vector2 current, Vector2 target, float largestStep);
Vector3 moveTowards(const Vector3& current, const Vector3& target, float largestStep);
float angle(const Vector3& a, const Vector3& b);         // 0 to 180
float signedYaw(const Vector3& from, const Vector3& to); // about the y axis, -180 to 180
Vector2 randomInCircle();                                // of radius 1; drawn from Chance::shared()
constexpr Vector3 reflect(const Vector3& v, const Vector3& normal) { return v - normal * (2 * dot(v, normal)); }

// A rotation. a * b applies b first.
struct Quaternion {
    float x = 0, y = 0, z = 0, w = 1;

    // Turns about z first, then x, then y: (90, 0, 0) looks straight down.
    static Quaternion euler(float x, float y, float z);
    static Quaternion euler(const Vector3& angles) { return euler(angles.x, angles.y, angles.z); }
    static Quaternion aboutAxis(float degrees, const Vector3& axis);
    // Looks along `forward` with its head towards `up`. Identity for a zero vector.
    static Quaternion look(const Vector3& forward, const Vector3& up = Vector3::up);
    static Quaternion fromTo(const Vector3& from, const Vector3& to);
    static constexpr Quaternion absent() { return {0, 0, 0, 0}; } // what a map gives for a key that it lacks

    Vector3 toEuler() const; // each 0 to 360
    constexpr Quaternion inverse() const { return {-x, -y, -z, w}; }
    Quaternion normalized() const;
    constexpr Vector4 parts() const { return {x, y, z, w}; }

    constexpr Quaternion operator*(const Quaternion& b) const {
        return {w * b.x + x * b.w + y * b.z - z * b.y, w * b.y + y * b.w + z * b.x - x * b.z,
                w * b.z + z * b.w + x * b.y - y * b.x, w * b.w - x * b.x - y * b.y - z * b.z};
    }
    constexpr Vector3 operator*(const Vector3& v) const {
        const Vector3 axis{x, y, z};
        return v + cross(axis, cross(axis, v) + v * w) * 2;
    }
};

constexpr float dot(const Quaternion& a, const Quaternion& b) { return a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w; }
// The same rotation, which has two forms.
constexpr bool operator==(const Quaternion& a, const Quaternion& b) { return dot(a, b) * dot(a, b) > 0.999998f; }
float angle(const Quaternion& a, const Quaternion& b);              // 0 to 180
Quaternion lerp(const Quaternion& a, const Quaternion& b, float t); // the shorter way, normalised
Quaternion slerp(const Quaternion& a, const Quaternion& b, float t);
Quaternion rotateTowards(const Quaternion& from, const Quaternion& to, float largestStep); // degrees

// Four columns, in the order in which the GPU takes them. a * b applies b first.
struct Matrix {
    Vector4 columns[4] = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}};

    static Matrix pose(const Vector3& position, const Quaternion& rotation, const Vector3& scale = Vector3::one);
    static Matrix translation(const Vector3& offset) { return pose(offset, {}); }

    float& at(int row, int column) { return (&columns[column].x)[row]; }
    float at(int row, int column) const { return (&columns[column].x)[row]; }

    constexpr Vector4 operator*(const Vector4& v) const {
        return columns[0] * v.x + columns[1] * v.y + columns[2] * v.z + columns[3] * v.w;
    }
    constexpr Matrix operator*(const Matrix& b) const {
        return {{*this * b.columns[0], *this * b.columns[1], *this * b.columns[2], *this * b.columns[3]}};
    }
    constexpr Vector3 point(const Vector3& p) const { return (*this * Vector4(p, 1)).xyz(); } // not divided by w
    constexpr Vector3 direction(const Vector3& d) const { return (*this * Vector4(d, 0)).xyz(); }

    constexpr Vector3 position() const { return columns[3].xyz(); }
    Quaternion rotation() const; // looks along the third column, the second is up
    Vector3 scale() const;       // lengths of the columns
    bool isMirrored() const;
    Matrix inverse() const; // of one that flattens everything: zeros
};

struct Rect {
    float x = 0, y = 0, width = 0, height = 0;

    constexpr float xMax() const { return x + width; }
    constexpr float yMax() const { return y + height; }
    constexpr Vector2 center() const { return {x + width / 2, y + height / 2}; }
    constexpr bool contains(Vector2 p) const { return p.x >= x && p.x < xMax() && p.y >= y && p.y < yMax(); }
    constexpr bool operator==(const Rect&) const = default;
};

struct RectOffset {
    int left = 0, right = 0, top = 0, bottom = 0;
};

struct Ray {
    Vector3 origin;
    Vector3 direction = Vector3::forward;

    constexpr Vector3 at(float distance) const { return origin + direction * distance; }
};

// All points p with dot(normal, p) + offset = 0.
struct Plane {
    Vector3 normal = Vector3::up;
    float offset = 0;

    static Plane through(const Vector3& point, const Vector3& normal) { return {normal, -dot(normal, point)}; }
    constexpr float distanceTo(const Vector3& p) const { return dot(normal, p) + offset; }
    // Along the ray: negative behind its origin. False and 0 for a parallel ray.
    bool meets(const Ray& ray, float& distance) const;
};

// A box along the axes.
struct Bounds {
    Vector3 center;
    Vector3 extents; // half the size

    static constexpr Bounds between(const Vector3& low, const Vector3& high) {
        return {(low + high) * 0.5f, (high - low) * 0.5f};
    }
    constexpr Vector3 min() const { return center - extents; }
    constexpr Vector3 max() const { return center + extents; }
    constexpr Vector3 size() const { return extents * 2; }

    void expand(float amount) { extents += Vector3{amount, amount, amount} * 0.5f; } // of the size
    void enclose(const Vector3& point);
    void enclose(const Bounds& other);
    bool contains(const Vector3& point) const;
    Vector3 closestPoint(const Vector3& point) const;
    bool meets(const Ray& ray, float& distance) const; // 0 from inside
    Bounds transformed(const Matrix& matrix) const;    // the box around the turned box
};

// Red, green, blue, alpha as shares; products may exceed 1 and are kept.
struct Color {
    float r = 0, g = 0, b = 0, a = 1;

    constexpr Color() = default;
    constexpr Color(float r, float g, float b, float a = 1) : r(r), g(g), b(b), a(a) {}
    constexpr explicit Color(const Vector4& v) : r(v.x), g(v.y), b(v.z), a(v.w) {}
    constexpr operator Vector4() const { return {r, g, b, a}; }

    constexpr Color operator*(float s) const { return {r * s, g * s, b * s, a * s}; }
    constexpr Color operator*(const Color& o) const { return {r * o.r, g * o.g, b * o.b, a * o.a}; }
    constexpr Color operator+(const Color& o) const { return {r + o.r, g + o.g, b + o.b, a + o.a}; }
    constexpr bool operator==(const Color&) const = default;

    static const Color black, white, clear;
};

inline constexpr Color Color::black{0, 0, 0, 1};
inline constexpr Color Color::white{1, 1, 1, 1};
inline constexpr Color Color::clear{0, 0, 0, 0};

constexpr Color lerp(const Color& a, const Color& b, float t) { return a + (b + a * -1) * clamp01(t); }

struct Color32 {
    std::uint8_t r = 0, g = 0, b = 0, a = 255;

    constexpr Color32() = default;
    constexpr Color32(std::uint8_t r, std::uint8_t g, std::uint8_t b, std::uint8_t a = 255) : r(r), g(g), b(b), a(a) {}
    explicit Color32(const Color& color); // clamped, rounded
    operator Color() const { return {r / 255.0f, g / 255.0f, b / 255.0f, a / 255.0f}; }
    constexpr bool operator==(const Color32&) const = default;
};

} // namespace engine
