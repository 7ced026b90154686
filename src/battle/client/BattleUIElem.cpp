#include "battle/client/BattleUIElem.h"

#include "battle/client/BattlePlaces.h"
#include "battle/sim/BattleState.h"
#include "battle/sim/BattleUnit.h"
#include "battle/sim/BattleUnitFactory.h"
#include "client/Util.h"
#include "platform/engine/Clock.h"
#include "platform/movie/Stage.h"
#include "ui/LocaleManager.h"
#include "ui/UIUtil.h"

#include <algorithm>
#include <cmath>

namespace ZOL {

using movie::MovieClip;
using movie::Point;
using Type = ZOLBattle::UIElem::Type;

BattleUIElem::BattleUIElem(const ZOLBattle::UIElem& elem, const std::shared_ptr<MovieClip>& layer,
                           const MovieClip& ownEnergy, const MovieClip& otherEnergy)
    : _root(std::make_shared<MovieClip>("UI/BattleScreen.swf:" + elem._uiSymbol.str())),
      _timerBar(_root->child<MovieClip>("timer")),
      _autoUpdateMode(elem._type == Type::ResourceUnitGainAtk || elem._type == Type::ResourceUnitGainOp) {
    _root->mouseEnabled = _root->mouseChildren = false;
    const std::size_t parts = std::min({elem._subAnchors.size(), elem._subFilePaths.size(), elem._subSymbols.size()});
    for (std::size_t i = 0; i < parts; i++)
        if (const auto holder = _root->child<MovieClip>(elem._subAnchors[i].view()))
            holder->addChild(
                std::make_shared<MovieClip>(elem._subFilePaths[i].str() + ":" + elem._subSymbols[i].str()));
    layer->addChild(_root);

    if (!elem._labelSymbol.empty())
        UIUtil::setUIText(_root, elem._labelSymbol.view(),
                          LocaleManager::text(elem._labelText.view(), elem._labelTextContext.get()));
    if (_timerBar) _timerBar->setVisible(elem._flags & ZOLBattle::UIElem::kFlag_Timer);
    if (!_autoUpdateMode) return;

    const MovieClip& bar = elem._type == Type::ResourceUnitGainAtk ? ownEnergy : otherEnergy;
    const movie::Rect box = bar.bounds();
    const float height = elem._type == Type::ResourceUnitGainAtk ? 0 : box.height / 2;
    _from = BattlePlaces::worldToUIPos(VexoUtil::ToVector3(elem._offset));
    _way = bar.localToGlobal({box.x + box.width * 0.9f, box.y + height}) - _from;
    const float length = _way.length();
    _speed = length > 0 ? layer->stage()->screenHeight() / length : 1e6f;
    _updatePos(_from, 1);
}

void BattleUIElem::_updatePos(Point global, float scale) {
    const Point at = _root->parent()->globalToLocal(global);
    _root->setPosition(at.x, at.y);
    _root->setScale(scale, scale);
}

void BattleUIElem::updatePos(const ZOLBattle::BattleState& state, const ZOLBattle::UIElem& elem, float uiScale) {
    if (_autoUpdateMode) return;
    engine::Vector3 point = VexoUtil::ToVector3(elem._offset);
    if (elem._attachUnitID > 0) {
        const ZOLBattle::BattleUnit* unit = state._unitFactory->getUnit(elem._attachUnitID);
        _root->setVisible(unit);
        if (!unit) return;
        point += VexoUtil::ToVector3(unit->getPos());
    }
    if (_timerBar && _timerBar->visible()) {
        const auto all = static_cast<float>(std::max<std::int64_t>(1, elem._endFrame - elem._addFrame));
        const float share = std::clamp(static_cast<float>(state._curFrame - elem._addFrame) / all, 0.0f, 1.0f);
        _timerBar->gotoAndStop(std::max(1.0f, share * static_cast<float>(_timerBar->totalFrames())));
    }
    const movie::Stage& stage = *_root->stage();
    _updatePos(elem._type == Type::NormalizedUISpace
                   ? Point{stage.screen().width * point.x, stage.screen().height * point.y}
                   : BattlePlaces::worldToUIPos(point),
               static_cast<float>(elem._scale) * uiScale);
}

// In a bow to its own side, widest early on.
bool BattleUIElem::autoUpdate(float uiScale) {
    constexpr float kWidest = 0.3f, kBow = 0.1f;
    if (!_autoUpdateMode || _share >= 1) return true;
    _share = std::min(1.0f, _share + _speed * engine::Clock::frameTime());
    if (_share >= 1) _root->setVisible(false);
    const float a = _share < kWidest ? _share / kWidest : 1 - (_share - kWidest) / (1 - kWidest);
    const float bow = std::sin(a * engine::kPi / 2) * kBow * _root->stage()->screen().width;
    _updatePos(_from + _way * _share + Point{_way.x >= 0 ? bow : -bow, 0}, uiScale);
    return _share >= 1;
}

} // namespace ZOL
