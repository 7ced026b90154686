// For functions that go down nested objects and arrays by calling themselves: data that is nested without end (or holds
// itself) gives an InvalidOperationError instead of using up the stack.
#pragma once

namespace QuenCore {

class Nesting {
public:
    static constexpr int kDeepest = 1000; // levels; JSON text may have as many

    Nesting() {
        if (depth == kDeepest) fail();
        depth++;
    }
    ~Nesting() { depth--; }
    Nesting(const Nesting&) = delete;
    Nesting& operator=(const Nesting&) = delete;

private:
    [[noreturn]] static void fail();
    inline static constinit thread_local int depth = 0;
};

} // namespace QuenCore
