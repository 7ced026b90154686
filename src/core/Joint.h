// Where a lower layer needs a higher one, it declares a joint and calls it like a function. The game's start fills them
// all (src/app/joints, a file for each layer and mode); a test of the real start names each that stays empty.
//     inline Joint<void(const std::string& name)> playSound{"playSound"};     // the lower layer's header
//     playSound = [](const std::string& name) { ... };                        // start-up
// Without a result, everybody who joined is told, in that order; with one, the only one answers. While nobody has
// joined, nothing happens and the answer is the given one, or the empty value.
#pragma once

#include <functional>
#include <string_view>
#include <type_traits>
#include <vector>

namespace QuenCore {

class JointBase {
public:
    JointBase(const JointBase&) = delete;
    JointBase& operator=(const JointBase&) = delete;

    std::string_view name() const { return name_; }
    virtual bool empty() const = 0;

    // The names of those that nobody has filled.
    static std::vector<std::string_view> unfilled();

protected:
    explicit JointBase(std::string_view name);
    ~JointBase(); // never deleted through this

private:
    std::string_view name_;
};

template<class Signature>
class Joint;

template<class R, class... P>
class Joint<R(P...)> final : public JointBase {
public:
    using Function = std::function<R(P...)>;

    // The name is a literal; `otherwise` answers while nobody has joined.
    explicit Joint(std::string_view name, Function otherwise = {})
        : JointBase(name), otherwise_(std::move(otherwise)) {}

    // In place of whoever joined before; null leaves it empty.
    Joint& operator=(Function function) {
        joined_.clear();
        if (function) joined_.push_back(std::move(function));
        return *this;
    }
    // Beside the others.
    void add(Function function) requires std::is_void_v<R> { joined_.push_back(std::move(function)); }
    bool empty() const override { return joined_.empty(); }

    R operator()(P... arguments) const {
        if constexpr (std::is_void_v<R>) {
            for (const Function& function : joined_) function(arguments...);
            if (joined_.empty() && otherwise_) otherwise_(arguments...);
        } else {
            const Function& function = joined_.empty() ? otherwise_ : joined_.front();
            return function ? function(static_cast<P>(arguments)...) : R();
        }
    }

private:
    std::vector<Function> joined_;
    Function otherwise_;
};

} // namespace QuenCore

// Also where the engine's joints between bodies are seen.
namespace ZOL {
using QuenCore::Joint;
}
