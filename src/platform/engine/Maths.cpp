/*
 * Computes the engine's vector, rotation, matrix, ray and box arithmetic. Angles come in and go
 * out as degrees and are radians only inside. Directions pass through normalize, which gives zero
 * when there is none, and look and fromTo test for that zero to return the identity. The rotation
 * functions build on one another: euler multiplies turns of aboutAxis, Matrix::rotation goes
 * through look, and rotateTowards measures with angle before it calls slerp. They expect unit
 * quaternions and don't normalise their arguments.
 */
#include "platform/engine/Maths.h"

#include "core/Chance.h"

#include <algorithm>

namespace engine {

namespace {

constexpr float kShortest = 0.00001f; // vectors up to this length have no direction

template<class V>
V normalize(const V& v) {
    const float length = v.length();
    return length > kShortest ? v / length : V{};
}

template<class V>
V moveBy(const V& current, const V& target, float largestStep) {
    const V way = target - current;
    const float length = way.length();
    // Returning the target itself avoids overshoot and rounding. The test for 0 matters with a
    // negative step, which moves away from the target: without it equal points would divide by
    // zero.
    return length <= largestStep || length == 0 ? target : current + way * (largestStep / length);
}

// Rounding can push a cosine just past 1, where acos gives NaN, hence the clamp.
float degreesOf(float cosine) { return std::acos(clamp(cosine, -1.0f, 1.0f)) / kRadians; }

// Turns three perpendicular unit axes, the columns of a rotation matrix, into a quaternion. The
// trace is 4w² - 1, so a positive one means that w is large enough to divide by. Otherwise the
// largest diagonal element picks x, y or z as the divisor, which keeps s well away from 0. No turn
// at all has trace 3, s = 4 and w = 1.
Quaternion fromAxes(const Vector3& right, const Vector3& up, const Vector3& forward) {
    const float trace = right.x + up.y + forward.z;
    if (trace > 0) {
        const float s = std::sqrt(trace + 1) * 2;
        return {(up.z - forward.y) / s, (forward.x - right.z) / s, (right.y - up.x) / s, s / 4};
    }
    if (right.x > up.y && right.x > forward.z) {
        const float s = std::sqrt(1 + right.x - up.y - forward.z) * 2;
        return {s / 4, (right.y + up.x) / s, (forward.x + right.z) / s, (up.z - forward.y) / s};
    }
    if (up.y > forward.z) {
        const float s = std::sqrt(1 + up.y - right.x - forward.z) * 2;
        return {(right.y + up.x) / s, s / 4, (up.z + forward.y) / s, (forward.x - right.z) / s};
    }
    const float s = std::sqrt(1 + forward.z - right.x - up.y) * 2;
    return {(forward.x + right.z) / s, (up.z + forward.y) / s, s / 4, (right.y - up.x) / s};
}

float positiveAngle(float radians) {
    const float degrees = std::fmod(radians / kRadians, 360.0f);
    // A tiny negative angle plus 360 rounds to 360 itself; the second fmod makes that 0, so the
    // result stays below 360.
    return degrees < 0 ? std::fmod(degrees + 360, 360.0f) : degrees;
}

// Where the ray enters and leaves the range low..high of one axis.
bool crossSlab(float origin, float direction, float low, float high, float& enter, float& leave) {
    // A ray along the slab never crosses its sides: it is inside for its whole length or not at
    // all, and enter and leave stay as they are.
    if (std::abs(direction) < 1e-12f) return origin >= low && origin <= high;
    const float a = (low - origin) / direction, b = (high - origin) / direction;
    // Each axis narrows the stretch that the earlier ones left; once enter passes leave, nothing
    // of the ray is in all slabs. A negative direction swaps a and b, which min and max put right.
    enter = std::max(enter, std::min(a, b));
    leave = std::min(leave, std::max(a, b));
    return enter <= leave;
}

} // namespace

float moveTowards(float current, float target, float largestStep) {
    return std::abs(target - current) <= largestStep ? target : current + sign(target - current) * largestStep;
}

float pingPong(float value, float length) {
    if (length <= 0) return 0;
    // Brings the value into one period of 2 * length, negative ones too. With length 2, the value
    // 3 stays 3 and gives 2 - |3 - 2| = 1, on the way back.
    const float t = value - std::floor(value / (2 * length)) * 2 * length;
    return length - std::abs(t - length);
}

Vector2 Vector2::normalized() const { return normalize(*this); }
Vector3 Vector3::normalized() const { return normalize(*this); }
Vector2 moveTowards(Vector2 current, Vector2 target, float largestStep) { return moveBy(current, target, largestStep); }
Vector3 moveTowards(const Vector3& current, const Vector3& target, float largestStep) {
    return moveBy(current, target, largestStep);
}

Vector2 randomInCircle() {
    QuenCore::Chance& chance = QuenCore::Chance::shared();
    // The root spreads the points evenly over the area: a quarter of them must fall within half
    // the radius, and sqrt(0.25) is 0.5.
    const float radius = std::sqrt(chance.real()), turn = chance.real(0, 2 * kPi);
    return {radius * std::cos(turn), radius * std::sin(turn)};
}

float angle(const Vector3& a, const Vector3& b) {
    const float lengths = std::sqrt(a.lengthSquared() * b.lengthSquared());
    return lengths > 1e-15f ? degreesOf(dot(a, b) / lengths) : 0;
}

// The size is the full angle between the vectors, which equals the yaw when both are level; the
// cross product only gives the sign. From forward to right is 90, and opposite level vectors give
// 180, as the sign of 0 is 1.
float signedYaw(const Vector3& from, const Vector3& to) { return angle(from, to) * sign(cross(from, to).y); }

Quaternion Quaternion::aboutAxis(float degrees, const Vector3& axis) {
    const Vector3 a = axis.normalized() * std::sin(degrees * kRadians / 2);
    return {a.x, a.y, a.z, std::cos(degrees * kRadians / 2)};
}

Quaternion Quaternion::euler(float x, float y, float z) {
    return aboutAxis(y, Vector3::up) * aboutAxis(x, Vector3::right) * aboutAxis(z, Vector3::forward);
}

Quaternion Quaternion::look(const Vector3& forward, const Vector3& up) {
    const Vector3 ahead = forward.normalized();
    if (ahead.lengthSquared() == 0) return {};
    const Vector3 right = cross(up, ahead).normalized();
    // With `up` along the view there is no sideways direction to derive, so the shortest turn from
    // forward decides the roll.
    if (right.lengthSquared() == 0) return fromTo(Vector3::forward, ahead);
    // `up` need not be perpendicular to the view: the second cross product replaces it by one that
    // is.
    return fromAxes(right, cross(ahead, right), ahead);
}

Quaternion Quaternion::fromTo(const Vector3& from, const Vector3& to) {
    const Vector3 a = from.normalized(), b = to.normalized();
    if (a.lengthSquared() == 0 || b.lengthSquared() == 0) return {};
    const float cosine = dot(a, b);
    if (cosine < -0.999999f) { // half a turn, about any axis across
        // The axis must not be parallel to a, or the cross product would vanish: x serves unless a
        // lies close to it, then y.
        const Vector3 across = std::abs(a.x) < 0.9f ? cross(a, Vector3::right) : cross(a, Vector3::up);
        return aboutAxis(180, across);
    }
    const Vector3 axis = cross(a, b);
    // The cross product has length sin and w is 1 + cos, which is the half-angle form up to a
    // common factor. For 90 degrees that is 1 and 1, normalised to 0.707 each. Near half a turn
    // both approach 0, hence the case above.
    return Quaternion{axis.x, axis.y, axis.z, 1 + cosine}.normalized();
}

Quaternion Quaternion::normalized() const {
    const float length = std::sqrt(dot(*this, *this));
    if (length <= kShortest) return {};
    return {x / length, y / length, z / length, w / length};
}

// Reads the angles off the turned axes, in the order that euler applies them. Pitch comes from
// asin and so lies within 90 degrees of level: euler(100, 0, 0) returns as (80, 180, 180), the
// same rotation.
Vector3 Quaternion::toEuler() const {
    const Vector3 right = *this * Vector3::right, up = *this * Vector3::up, forward = *this * Vector3::forward;
    const float pitch = std::asin(clamp(-forward.y, -1.0f, 1.0f));
    if (std::abs(forward.y) > 0.99999f) { // straight up or down: yaw and roll are the same turn
        return {positiveAngle(pitch), positiveAngle(std::atan2(-right.z, right.x)), 0};
    }
    return {positiveAngle(pitch), positiveAngle(std::atan2(forward.x, forward.z)),
            positiveAngle(std::atan2(right.y, up.y))};
}

// The dot product is the cosine of half the angle. Its sign is dropped because q and -q are the
// same rotation.
float angle(const Quaternion& a, const Quaternion& b) { return 2 * degreesOf(std::abs(dot(a, b))); }

Quaternion lerp(const Quaternion& a, const Quaternion& b, float t) {
    t = clamp01(t);
    // A negative dot product means that b is in its other form; flipping its share takes the
    // shorter way.
    const float s = 1 - t, e = dot(a, b) < 0 ? -t : t;
    return Quaternion{a.x * s + b.x * e, a.y * s + b.y * e, a.z * s + b.z * e, a.w * s + b.w * e}.normalized();
}

Quaternion slerp(const Quaternion& a, const Quaternion& b, float t) {
    t = clamp01(t);
    const float cosine = std::abs(dot(a, b));
    // Below about 3.6 degrees between the two the sine gets too small to divide by, and lerp is as
    // good. This also keeps a cosine rounded above 1 away from acos.
    if (cosine > 0.9995f) return lerp(a, b, t);
    const float turn = std::acos(cosine), sine = std::sin(turn);
    const float s = std::sin((1 - t) * turn) / sine, e = std::sin(t * turn) / sine * (dot(a, b) < 0 ? -1 : 1);
    return {a.x * s + b.x * e, a.y * s + b.y * e, a.z * s + b.z * e, a.w * s + b.w * e};
}

Quaternion rotateTowards(const Quaternion& from, const Quaternion& to, float largestStep) {
    const float whole = angle(from, to);
    return whole <= largestStep ? to : slerp(from, to, largestStep / whole);
}

// The columns are the turned axes, stretched by their scale, then the position: a point is scaled
// first, then turned, then moved.
Matrix Matrix::pose(const Vector3& position, const Quaternion& q, const Vector3& scale) {
    const float x = 2 * q.x, y = 2 * q.y, z = 2 * q.z;
    const float xx = x * q.x, yy = y * q.y, zz = z * q.z, xy = x * q.y, xz = x * q.z, yz = y * q.z;
    const float wx = x * q.w, wy = y * q.w, wz = z * q.w;
    return {{Vector4(1 - yy - zz, xy + wz, xz - wy, 0) * scale.x, Vector4(xy - wz, 1 - xx - zz, yz + wx, 0) * scale.y,
             Vector4(xz + wy, yz - wx, 1 - xx - yy, 0) * scale.z, Vector4(position, 1)}};
}

Quaternion Matrix::rotation() const { return Quaternion::look(columns[2].xyz(), columns[1].xyz()); }

Vector3 Matrix::scale() const {
    return {columns[0].xyz().length(), columns[1].xyz().length(), columns[2].xyz().length()};
}

// The sign of the determinant of the upper 3 x 3 part. scale() can't show a mirroring, as lengths
// have no sign: a scale of (-1, 1, 1) reads as (1, 1, 1) there.
bool Matrix::isMirrored() const { return dot(cross(columns[0].xyz(), columns[1].xyz()), columns[2].xyz()) < 0; }

Matrix Matrix::inverse() const {
    // The 2 x 2 determinants of the upper and of the lower two rows, from which all cofactors are made.
    const auto minors = [this](int row, float(&out)[6]) {
        constexpr int pairs[6][2] = {{0, 1}, {0, 2}, {0, 3}, {1, 2}, {1, 3}, {2, 3}};
        for (int i = 0; i < 6; i++) {
            const auto [a, b] = pairs[i];
            out[i] = at(row, a) * at(row + 1, b) - at(row, b) * at(row + 1, a);
        }
    };
    float upper[6], lower[6];
    minors(0, upper);
    minors(2, lower);
    const float determinant = upper[0] * lower[5] - upper[1] * lower[4] + upper[2] * lower[3] + upper[3] * lower[2] -
                              upper[4] * lower[1] + upper[5] * lower[0];
    const float scale = 1 / determinant;
    // Catches a determinant of 0, one so small that its reciprocal overflows, and NaN.
    if (!std::isfinite(scale)) return {{{}, {}, {}, {}}};

    Matrix out;
    for (int i = 0; i < 4; i++) {
        // The cofactors of row i come from its neighbour and the other two rows.
        const float* k = i < 2 ? lower : upper;
        // i ^ 1 is the other row of the same pair: 0 and 1, 2 and 3. Row i's cofactors go into
        // column i, which does the transposing that an inverse needs.
        const float a = at(i ^ 1, 0), b = at(i ^ 1, 1), c = at(i ^ 1, 2), d = at(i ^ 1, 3);
        const float f = i % 2 ? -scale : scale;
        out.columns[i] = Vector4(b * k[5] - c * k[4] + d * k[3], c * k[2] - a * k[5] - d * k[1],
                                 a * k[4] - b * k[2] + d * k[0], b * k[1] - a * k[3] - c * k[0]) *
                         f;
    }
    return out;
}

bool Plane::meets(const Ray& ray, float& distance) const {
    const float slope = dot(normal, ray.direction);
    distance = 0;
    if (std::abs(slope) < 1e-6f) return false;
    // Solves distanceTo(origin) + t * slope = 0. From 3 above the ground straight down, the slope
    // is -1 and t is 3. It counts in lengths of ray.direction.
    distance = -distanceTo(ray.origin) / slope;
    return true;
}

// The point is a box without size. There is no empty box: a default Bounds is the origin, which
// stays enclosed.
void Bounds::enclose(const Vector3& point) { enclose(Bounds{point, {}}); }

void Bounds::enclose(const Bounds& other) {
    const Vector3 a = min(), b = max(), c = other.min(), d = other.max();
    *this = between({std::min(a.x, c.x), std::min(a.y, c.y), std::min(a.z, c.z)},
                    {std::max(b.x, d.x), std::max(b.y, d.y), std::max(b.z, d.z)});
}

bool Bounds::contains(const Vector3& p) const {
    const Vector3 d = p - center;
    return std::abs(d.x) <= extents.x && std::abs(d.y) <= extents.y && std::abs(d.z) <= extents.z;
}

Vector3 Bounds::closestPoint(const Vector3& p) const {
    const Vector3 low = min(), high = max();
    return {clamp(p.x, low.x, high.x), clamp(p.y, low.y, high.y), clamp(p.z, low.z, high.z)};
}

bool Bounds::meets(const Ray& ray, float& distance) const {
    const Vector3 low = min(), high = max();
    float leave = INFINITY;
    // Starting at 0 cuts off what lies behind the origin, so a box behind the ray fails and one
    // around its origin gives 0. After a miss the value has no meaning.
    distance = 0;
    return crossSlab(ray.origin.x, ray.direction.x, low.x, high.x, distance, leave) &&
           crossSlab(ray.origin.y, ray.direction.y, low.y, high.y, distance, leave) &&
           crossSlab(ray.origin.z, ray.direction.z, low.z, high.z, distance, leave);
}

// Takes absolute values, so that the extents add up whichever way an axis points. A box with
// extents of 1, turned 45 degrees about y, reaches 0.707 + 0.707 = 1.414 along x and z.
Bounds Bounds::transformed(const Matrix& m) const {
    const auto reach = [](const Vector4& column, float extent) {
        return Vector3{std::abs(column.x), std::abs(column.y), std::abs(column.z)} * extent;
    };
    return {m.point(center),
            reach(m.columns[0], extents.x) + reach(m.columns[1], extents.y) + reach(m.columns[2], extents.z)};
}

Color32::Color32(const Color& color) {
    // The cast cuts off, so adding 0.5 rounds: a share of 0.5 gives 128. Clamping comes first, as
    // shares above 1 wouldn't fit into a byte.
    const auto byte = [](float share) { return std::uint8_t(clamp01(share) * 255 + 0.5f); };
    r = byte(color.r), g = byte(color.g), b = byte(color.b), a = byte(color.a);
}

} // namespace engine
