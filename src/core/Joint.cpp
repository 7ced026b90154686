#include "core/Joint.h"

#include <algorithm>

namespace QuenCore {

namespace {

// Joints are made before main() and by local statics, in any order.
std::vector<JointBase*>& allJoints() {
    static auto* const joints = new std::vector<JointBase*>;
    return *joints;
}

} // namespace

JointBase::JointBase(std::string_view name) : name_(name) { allJoints().push_back(this); }

JointBase::~JointBase() { std::erase(allJoints(), this); }

std::vector<std::string_view> JointBase::unfilled() {
    std::vector<std::string_view> names;
    for (const JointBase* joint : allJoints())
        if (joint->empty()) names.push_back(joint->name());
    std::ranges::sort(names);
    return names;
}

} // namespace QuenCore
