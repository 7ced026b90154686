// An agent to try trees with by hand: its actions Action1 to Action4 mostly succeed and sometimes run or fail.
#pragma once

#include "ai/BaseAgent.h"
#include "core/Chance.h"

namespace ZOLCore {

class TestAgent : public BaseAgent {
public:
    std::unique_ptr<BaseAgent> newInstance() const override { return std::make_unique<TestAgent>(); }

    Fix64 ua1 = Fix64(0), ua4 = Fix64(10); // how much Action1 and Action4 are worth
    std::int32_t a1 = 0, a2 = 0, a3 = 0;

protected:
    const AgentCallbacks& callbacks() const override;

private:
    template<int number>
    Status act(LeafStrings&, LeafIntegers&);

    Chance random;
};

} // namespace ZOLCore
