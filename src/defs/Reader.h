// Reads the keys of one object of the battle data. Absent keys and nulls read as 0, false or null; numbers, truths and
// number texts convert into each other; texts, lists and objects must be what they are asked to be. Else a DataError
// names the key.
#pragma once

#include "core/ASArray.h"
#include "core/ASObject.h"
#include "core/FPVec3.h"
#include "core/Fix64.h"
#include "core/KeyWatch.h"
#include "core/Namespaces.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace ZOLCore {

class UnitEffectDef;

class Reader {
public:
    // The postfix is appended to every key: "attack" reads "attackDeploy".
    explicit Reader(const ASObject& object, std::string_view postfix = {}) : object_(object), postfix_(postfix) {}

    const ASObject& object() const { return object_; }
    bool has(std::string_view key) const { return object_.find(full(key)) != nullptr; } // also when it holds null
    const Value& get(std::string_view key) const { return object_.get(full(key)); }

    std::int32_t whole(std::string_view key) const;     // fractions round, halves to even
    std::int64_t longWhole(std::string_view key) const; // the same with 64 bits
    float real(std::string_view key) const;
    bool flag(std::string_view key) const;
    Fix64 fixed(std::string_view key) const;      // through single precision: 0.1 has the raw value 429496736
    Fix64 wholeFixed(std::string_view key) const; // rounded to a whole number first
    Text text(std::string_view key) const;
    ArrayRef list(std::string_view key) const;
    ObjectRef object(std::string_view key) const;
    FPVec3 vector(std::string_view key) const;
    std::shared_ptr<const UnitEffectDef> effect(std::string_view key) const;

    // The elements of a list that must be there, converted.
    std::vector<std::int32_t> wholes(std::string_view key) const;
    std::vector<std::int64_t> longs(std::string_view key) const;
    std::vector<std::string> texts(std::string_view key) const;

private:
    template<class Conversion>
    auto read(std::string_view key, const Conversion& convert) const;
    template<class T>
    std::vector<T> elements(std::string_view key) const;
    std::string full(std::string_view key) const {
        std::string name = std::string(key).append(postfix_);
        KeyWatch::key(object_, name);
        return name;
    }

    const ASObject& object_;
    std::string_view postfix_;
};

// The same single conversion for list elements.
Fix64 toFixed(const Value& value);

} // namespace ZOLCore
