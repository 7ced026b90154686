/*
 * Runs a callback, reports to the console what it throws, and counts the calls under way so that
 * isGuarding() can tell whether one is on the stack.
 */
#include "platform/engine/Guard.h"

#include "core/Errors.h"
#include "platform/engine/CallStack.h"
#include "platform/engine/Console.h"

#include <string>

namespace engine {

namespace {

// A count and not a flag, since guarded calls nest: the end of an inner one takes it from 2 to 1,
// and isGuarding() stays true.
int running = 0;

struct Running {
    Running() { running++; }
    ~Running() { running--; }
};

void report(const std::string& text) {
    Console::write(Console::LogLevel::Exception, text, CallStack::ofLastThrow().text());
}

} // namespace

bool guarded(QuenCore::FunctionRef<void()> call) {
    const Running whileCalled;
    try {
        call();
        return true;
    } catch (const QuenCore::Error& error) {
        report(error.text());
    } catch (const std::exception& error) {
        report(error.what());
    } catch (...) {
        report("unknown exception");
    }
    return false;
}

bool isGuarding() { return running > 0; }

} // namespace engine
