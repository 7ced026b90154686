// All that the header of a described record needs; its .cpp includes Reflect.h and lists the members there.
#pragma once

namespace QuenCore::reflect {

struct Record;

// The root of classes that data make by name. Each of them says REFLECTED_VIRTUAL.
struct Polymorphic {
    virtual ~Polymorphic() = default;
    virtual const Record& runtimeRecord() const = 0;
};

} // namespace QuenCore::reflect

#define REFLECTED(T)                                                                                                   \
    using Self = T;                                                                                                    \
    static const ::QuenCore::reflect::Record& record()
#define REFLECTED_VIRTUAL(T)                                                                                           \
    REFLECTED(T);                                                                                                      \
    const ::QuenCore::reflect::Record& runtimeRecord() const override { return record(); }                             \
    static_assert(true)
