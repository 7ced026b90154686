// Classes that data name: screens, tutorial commands, city actions, behaviour nodes. One table per kind of thing,
// filled by explicit calls at start-up; the names are data and never follow from how a class is spelt in the code.
//
//   TypeTable<std::unique_ptr<TreeNode>, std::string, BaseAgent*> nodes; // what they are held by, constructor
//   arguments nodes.add<Selector>("Selector").add<Sequence>("Sequence");
//
//   auto node = nodes.make("Sequence", name, agent); // null for a name that nobody added
//   nodes.nameOf(*node);                             // "Sequence"
//
// One that is known whole is a literal: const NodeTypes nodes{{"Selector", NodeTypes::of<Selector>()}, ...};
#pragma once

#include <initializer_list>
#include <map>
#include <string>
#include <string_view>
#include <typeindex>
#include <utility>

namespace QuenCore {

template<class Pointer, class... Arguments>
class TypeTable {
public:
    using Base = std::remove_reference_t<decltype(*std::declval<Pointer&>())>;
    using Make = Pointer (*)(Arguments...);
    struct Type {
        std::type_index type;
        Make make;

        // Of exactly this class.
        bool isTypeOf(const Base& object) const { return type == typeid(object); }
    };

    template<class T>
    static Pointer makeNew(Arguments... arguments) {
        return Pointer(new T(std::forward<Arguments>(arguments)...));
    }

    template<class T>
    static Type of(Make make = makeNew<T>) {
        return {typeid(T), make};
    }

    TypeTable() = default;
    TypeTable(std::initializer_list<std::pair<const std::string, Type>> types) : types_(types) {}

    // A later class of the same name replaces the earlier one.
    template<class T>
    void add(std::string name, Make make = makeNew<T>) {
        types_.insert_or_assign(std::move(name), of<T>(make));
    }

    // Null when there is none. Stays valid as long as the table.
    const Type* find(std::string_view name) const {
        const auto found = types_.find(name);
        return found == types_.end() ? nullptr : &found->second;
    }
    Pointer make(std::string_view name, Arguments... arguments) const {
        const Type* type = find(name);
        return type ? type->make(std::forward<Arguments>(arguments)...) : Pointer();
    }

    // Of its own class, not a base class; "" when that isn't in the table.
    std::string_view nameOf(const Base& object) const {
        for (const auto& [name, type] : types_)
            if (type.isTypeOf(object)) return name;
        return "";
    }

private:
    std::map<std::string, Type, std::less<>> types_;
};

} // namespace QuenCore
