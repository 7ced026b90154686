#include "platform/engine/Maths.h"
#include "core/ASMap.h"
#include "platform/engine/Curve.h"

#include <gtest/gtest.h>

using namespace engine;

namespace engine {

void PrintTo(const Vector3& v, std::ostream* out) { *out << "(" << v.x << ", " << v.y << ", " << v.z << ")"; }

} // namespace engine

TEST(Maths, AnglesTurnAsTheGameExpects) {
    EXPECT_EQ(Quaternion::euler(0, 90, 0) * Vector3::forward, Vector3::right);
    EXPECT_EQ(Quaternion::euler(90, 0, 0) * Vector3::forward, -Vector3::up);
    EXPECT_EQ(Quaternion::euler(0, 0, 90) * Vector3::right, Vector3::up);
    // z first, then x, then y.
    EXPECT_EQ(Quaternion::euler(90, 90, 90) * Vector3::right, Vector3::right);

    for (const Vector3 angles : {Vector3{10, 20, 30}, {350, 270, 5}, {90, 40, 0}, {270, 200, 0}, {0, 180, 0}}) {
        EXPECT_LT(angle(Quaternion::euler(Quaternion::euler(angles).toEuler()), Quaternion::euler(angles)), 0.1f);
        EXPECT_LT(distance(Quaternion::euler(angles).toEuler(), angles), 0.1f);
    }
}

TEST(Maths, LookingAndTurning) {
    EXPECT_EQ(Quaternion::look({3, 0, 3}) * Vector3::forward, Vector3(1, 0, 1).normalized());
    EXPECT_EQ(Quaternion::look({0, -1, 0}), Quaternion::euler(90, 0, 0));
    EXPECT_EQ(Quaternion::look({}), Quaternion());
    for (const Vector3 to : {Vector3{0, 0, -2}, {1, 1, 1}, {0, 1, 0}, {0, 0, 1}}) {
        EXPECT_EQ(Quaternion::fromTo(Vector3::forward, to) * Vector3::forward, to.normalized());
    }
    EXPECT_EQ(Quaternion::fromTo({}, Vector3::up), Quaternion());

    const Quaternion target = Quaternion::euler(0, 100, 0);
    EXPECT_EQ(rotateTowards({}, target, 25), Quaternion::euler(0, 25, 0));
    EXPECT_EQ(rotateTowards({}, target, 101).y, target.y);
    EXPECT_NEAR(signedYaw(Vector3::forward, {-1, 0, 1}), -45, 0.01f);
}

TEST(Maths, MatricesUndoThemselves) {
    const Matrix pose = Matrix::pose({1, 2, 3}, Quaternion::euler(20, 130, 50), {2, 0.5f, -3});
    EXPECT_TRUE(pose.isMirrored());
    EXPECT_EQ(pose.inverse().point(pose.point({4, 5, 6})), Vector3(4, 5, 6));
    Matrix any;
    for (int i = 0; i < 16; i++) any.at(i / 4, i % 4) = float((i * 7 + i * i * 3) % 11);
    const Matrix same = any.inverse() * any;
    for (int i = 0; i < 16; i++) EXPECT_NEAR(same.at(i / 4, i % 4), i % 5 == 0, 1e-4f) << i;
    EXPECT_EQ(Matrix::pose({}, {}, {1, 0, 1}).inverse().at(0, 0), 0);

    const Quaternion turned = Quaternion::euler(300, 20, 80);
    EXPECT_EQ(Matrix::pose({}, turned, {2, 3, 4}).rotation(), turned);
}

TEST(Maths, RaysMeetPlanesAndBoxes) {
    float distance;
    EXPECT_TRUE(Plane().meets({{0, 3, 0}, {0, 1, 0}}, distance));
    EXPECT_EQ(distance, -3);
    EXPECT_FALSE(Plane().meets({{0, 3, 0}, {1, 0, 0}}, distance));
    EXPECT_EQ(distance, 0);

    const Bounds box{{0, 0, 10}, {1, 1, 1}};
    EXPECT_TRUE(box.meets({}, distance));
    EXPECT_EQ(distance, 9);
    EXPECT_TRUE(box.meets({{0, 0, 10}, {0, 1, 0}}, distance));
    EXPECT_EQ(distance, 0);
    EXPECT_FALSE(box.meets({{0, 0, 20}, {0, 0, 1}}, distance));
    EXPECT_FALSE(box.meets({{0, 2, 0}, {0, 0, 1}}, distance));
    const Bounds turned = Bounds{{}, {1, 2, 3}}.transformed(Matrix::pose({5, 0, 0}, Quaternion::euler(0, 90, 0)));
    EXPECT_EQ(turned.extents, Vector3(3, 2, 1));
}

TEST(Maths, NumbersAtTheirEdges) {
    EXPECT_EQ(sign(0), 1);
    EXPECT_EQ(pingPong(2.5f, 2), 1.5f);
    EXPECT_EQ(pingPong(-0.5f, 2), 0.5f);
    EXPECT_EQ(moveTowards(1.0f, -5.0f, 2), -1);
    EXPECT_EQ(moveTowards(Vector3::zero, {0, 0, 1}, 2), Vector3::forward);
    EXPECT_EQ(Vector3(0.000001f, 0, 0).normalized().x, 0);
    EXPECT_EQ(lerp(2.0f, 4.0f, 7), 4);
    const Quaternion absent = QuenCore::ASMap<int, Quaternion>()[1];
    EXPECT_EQ(absent.w, 0); // no rotation at all, not the identity
}

TEST(Curve, StaysFlatOutsideItsKeys) {
    const Curve curve({{2, 10}, {1, 0, 5, 10}, {3, 10}});
    EXPECT_EQ(curve.at(0), 0);
    EXPECT_EQ(curve.at(9), 10);
    EXPECT_EQ(curve.at(1.5f), 6.25f); // the slope of 10 lifts the middle
    EXPECT_EQ(curve.at(2.5f), 10);
    EXPECT_EQ(curve.lastTime(), 3);
    EXPECT_EQ(Curve().at(1), 0);
}
