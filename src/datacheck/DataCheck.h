// Looks through the game's data for what the game would stumble over, and names the place:
//
//     zo_units.jsn: control.scout.levelsID: there is no level table "trop"
//
// Keys that nobody reads and values that can't be read are found by reading each file as the game does. The rest are
// rules, one line for each key:
//
//     data.check("store.jsn", {
//         {"items.*.group", {needed(), in("store group")}},
//         {"items.*.weight", {atLeast(0)}},
//     });
//
// A star stands for every key of an object, [*] for every element of a list, [0] for the first one, a|b for either key.
// Rules can also be given for a described class, wherever its records stand: see Records.cpp.
#pragma once

#include "core/ASObject.h"
#include "core/FunctionRef.h"
#include "core/Namespaces.h"
#include "datacheck/Names.h"

#include <functional>
#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace ZOLCore {
class DataSet;
}

namespace datacheck {

using namespace QuenCore;

class DataCheck;

struct Place {
    const Value* value;   // null where the last key of a rule is missing
    std::string_view key; // under which it stands
    const std::string& path;
};
// Says what is wrong there; "" for nothing. Missing keys and nulls pass, unless it is told that they matter.
class Test {
public:
    template<class Check>
    Test(Check check, bool ofNullsToo = false) : check_(std::move(check)), ofNullsToo_(ofNullsToo) {}

    std::string operator()(const Place& place, DataCheck& data) const {
        const bool isNull = !place.value || place.value->isNull();
        return isNull && !ofNullsToo_ ? "" : check_(place, data);
    }

private:
    std::function<std::string(const Place&, DataCheck&)> check_;
    bool ofNullsToo_;
};

struct Rule {
    std::string_view where;
    std::vector<Test> tests;
};

class DataCheck {
public:
    // `content` is what the game's servers offer, `resources` what is packaged with the game.
    DataCheck(std::string content, std::string resources);

    // The file's root; null when there is none or it can't be parsed, which is a fault.
    ObjectRef file(const std::string& name);
    bool hasResource(const std::string& name) const;
    std::vector<std::string> filesIn(const std::string& folder) const; // with their paths below `content`
    std::vector<std::string> movies() const;                           // "UI/Popup.swf"
    // A packaged file beside the resources as it is; empty when there is none.
    std::string packaged(const std::string& path) const;

    // Reads the file as the game does, and checks the records of known classes in it. `alsoKnown`: paths of keys that
    // the reader takes without telling.
    void read(const std::string& file, FunctionRef<void(ASObject&)> reader,
              const std::set<std::string>& alsoKnown = {});
    void check(const std::string& file, const std::vector<Rule>& rules);
    // Calls use(place) for each value that `where` leads to.
    static void each(const Value& root, std::string_view where, const std::function<void(const Place&)>& use);
    // For all objects in the data, outer ones first.
    static void eachObject(const Value& root,
                           const std::function<void(const ObjectRef&, const std::string& path)>& use);

    // Ids by which data refer to each other: kNames in Names.cpp. As long as nothing defines a kind, all ids of it
    // pass.
    bool has(const std::string& kind, std::string_view id);

    // An empty path is the file as a whole.
    void fault(const std::string& file, const std::string& path, const std::string& what);
    // What is logged during the call counts as a fault at this place.
    void watchLog(const std::string& file, const std::string& path, FunctionRef<void()> call);

    std::vector<std::string> faults;       // "FILE: PATH: WHAT", each once
    std::shared_ptr<ZOLCore::DataSet> set; // what has been read of the battle data

private:
    std::string textOf(const std::string& name) const;
    void apply(const std::string& file, const std::string& path, const Value& root, const std::vector<Rule>& rules);

    std::string content_, resources_;
    std::map<std::string, ObjectRef> files_;
    std::map<std::string, NameSet> names_;
};

// All of the game's data.
std::vector<std::string> faultsIn(const std::string& content, const std::string& resources);

} // namespace datacheck
