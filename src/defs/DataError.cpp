/*
 * Builds the path of a data error from the inside out: each at() that the exception passes calls
 * failAt, which puts its step in front and throws again as a DataError.
 */
#include "defs/DataError.h"

#include "core/Reflect.h"

namespace ZOLCore {

void failAt(std::string_view step) {
    std::string path(step);
    try {
        // Needs an exception in flight; outside a catch block this ends the program.
        throw;
    } catch (const DataError& error) {
        // Step "tests" before "[2].val" gives "tests[2].val"; before "val" it gives "tests.val".
        path += (error.path.starts_with('[') ? "" : ".") + error.path;
        throw DataError(path, error.reason);
    } catch (const ReflectionException& error) {
        throw DataError(path + error.path, error.baseMessage);
    } catch (const Error& error) {
        throw DataError(path, error.text());
    } catch (const std::exception& error) {
        throw DataError(path, error.what());
    }
}

const ASObject& needObject(const Value& value, std::string_view what) {
    const ASObject* object = value.object();
    if (!object) throw KeyNotFoundError('"' + std::string(what) + "\" is missing or null");
    return *object;
}

} // namespace ZOLCore
