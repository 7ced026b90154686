/*
 * Keeps the elements of the battle screen in the order they were added, and reuses their objects.
 * An added element takes a spare object if there is one and gets the next id. Removal by id, by
 * unit name, by time or all at once only moves the object to the spares. Elements end by time only
 * when update is called with the current frame. A clone has elements of its own and starts without
 * spares.
 */
#include "battle/sim/UIState.h"

#include <algorithm>

namespace ZOLBattle {

UIElem& UIState::_addUIElem(UIElem::Type type, std::int32_t flags, Text uiSymbol, std::vector<Text> subSymbols,
                            std::vector<Text> subAnchors, std::vector<Text> subFilePaths, Text labelSymbol,
                            Text labelText, ObjectRef labelTextContext, Text unitName, std::int32_t attachUnitID,
                            const FPVec3& offset, Fix64 scale, std::int64_t curFrame, std::int64_t endFrame) {
    // The list of values below goes by position, so it must keep the order of UIElem's members. It
    // sets all of them, so nothing stays of what a spare object held before.
    std::unique_ptr<UIElem> elem;
    if (_freeElems.empty()) {
        elem = std::make_unique<UIElem>();
    } else {
        elem = std::move(_freeElems.back());
        _freeElems.pop_back();
    }
    *elem = {_nextID++,
             type,
             flags,
             std::move(uiSymbol),
             std::move(subSymbols),
             std::move(subAnchors),
             std::move(subFilePaths),
             std::move(labelSymbol),
             std::move(labelText),
             std::move(labelTextContext),
             std::move(unitName),
             attachUnitID,
             offset,
             scale,
             curFrame,
             endFrame};
    // The element is on the heap, so the reference stays good when the vector grows, until the
    // element is released and its object reused.
    return *_uiElems.emplace_back(std::move(elem));
}

UIElem& UIState::_addUIElem(UIElem::Type type, std::int32_t flags, Text uiSymbol, Text labelSymbol, Text labelText,
                            ObjectRef labelTextContext, Text unitName, std::int32_t attachUnitID, const FPVec3& offset,
                            Fix64 scale, std::int64_t curFrame, std::int64_t endFrame) {
    return _addUIElem(type, flags, std::move(uiSymbol), {}, {}, {}, std::move(labelSymbol), std::move(labelText),
                      std::move(labelTextContext), std::move(unitName), attachUnitID, offset, scale, curFrame,
                      endFrame);
}

void UIState::release(std::size_t index) {
    _freeElems.push_back(std::move(_uiElems[index]));
    _uiElems.erase(_uiElems.begin() + static_cast<std::ptrdiff_t>(index));
}

void UIState::_removeUIElem(std::int32_t elemID) {
    const auto elem = std::ranges::find_if(_uiElems, [&](const auto& e) { return e->_id == elemID; });
    if (elem != _uiElems.end()) release(static_cast<std::size_t>(elem - _uiElems.begin()));
}

void UIState::_removeUIElemForUnit(const Text& unitName) {
    if (unitName.isNull()) return;
    // From the back, as release moves the later ones down by one: those have been looked at
    // already.
    for (std::size_t i = _uiElems.size(); i-- > 0;) {
        if (_uiElems[i]->_unitName == unitName) release(i);
    }
}

void UIState::update(std::int64_t curFrame) {
    for (std::size_t i = _uiElems.size(); i-- > 0;) {
        // With an end frame of 100 it is still there after update(99) and gone after update(100).
        if (curFrame >= _uiElems[i]->_endFrame) release(i);
    }
}

void UIState::clear() {
    // The moved pointers stay behind as nulls, so the list must be emptied too.
    std::ranges::move(_uiElems, std::back_inserter(_freeElems));
    _uiElems.clear();
}

std::unique_ptr<UIState> UIState::clone() const {
    auto copy = std::make_unique<UIState>();
    // The clone goes on with the same ids, so equal additions to both get equal ids.
    copy->_nextID = _nextID;
    for (const auto& elem : _uiElems) {
        auto& copied = copy->_uiElems.emplace_back(std::make_unique<UIElem>(*elem));
        // The copied element still refers to the same context. The deep copy gives the clone
        // values that changes to the first one don't reach.
        if (elem->_labelTextContext) copied->_labelTextContext = elem->_labelTextContext->copyDeep();
    }
    return copy;
}

} // namespace ZOLBattle
