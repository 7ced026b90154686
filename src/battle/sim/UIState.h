// What the simulation puts on the battle screen: markers on units and places, messages and the tokens of won energy.
#pragma once

#include "core/ASObject.h"
#include "core/FPVec3.h"
#include "core/Namespaces.h"

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace ZOLBattle {

class UIElem {
public:
    enum class Type : std::int32_t {
        None = -1,
        Default = 0,
        NormalizedUISpace = 1, // the offset is a share of the screen
        ResourceUnitGainAtk = 2,
        ResourceUnitGainOp = 3
    };
    static constexpr std::int32_t kFlag_Timer = 1; // has a bar that runs from the first frame to the last

    std::int32_t _id = 0;
    Type _type = Type::None;
    std::int32_t _flags = 0;
    Text _uiSymbol; // of the battle screen's movie
    // Symbols of other movies, each attached under a child of the first one.
    std::vector<Text> _subSymbols, _subAnchors, _subFilePaths;
    Text _labelSymbol;              // the text field
    Text _labelText;                // with placeholders in braces,
    ObjectRef _labelTextContext;    // and their values
    Text _unitName;                 // that the element belongs to
    std::int32_t _attachUnitID = 0; // the unit to follow; below 1: none
    FPVec3 _offset;                 // from that unit, or a place in the world
    Fix64 _scale;
    std::int64_t _addFrame = 0;
    std::int64_t _endFrame = 0; // the first one without it
};

class UIState {
public:
    UIElem& _addUIElem(UIElem::Type type, std::int32_t flags, Text uiSymbol, std::vector<Text> subSymbols,
                       std::vector<Text> subAnchors, std::vector<Text> subFilePaths, Text labelSymbol, Text labelText,
                       ObjectRef labelTextContext, Text unitName, std::int32_t attachUnitID, const FPVec3& offset,
                       Fix64 scale, std::int64_t curFrame, std::int64_t endFrame);
    UIElem& _addUIElem(UIElem::Type type, std::int32_t flags, Text uiSymbol, Text labelSymbol, Text labelText,
                       ObjectRef labelTextContext, Text unitName, std::int32_t attachUnitID, const FPVec3& offset,
                       Fix64 scale, std::int64_t curFrame, std::int64_t endFrame);
    void _removeUIElem(std::int32_t elemID);
    void _removeUIElemForUnit(const Text& unitName); // null removes nothing
    void update(std::int64_t curFrame);
    void clear();
    std::unique_ptr<UIState> clone() const;

    std::int32_t _nextID = 1; // unique for the whole battle
    std::vector<std::unique_ptr<UIElem>> _uiElems;

private:
    void release(std::size_t index);

    std::vector<std::unique_ptr<UIElem>> _freeElems;
};

} // namespace ZOLBattle
