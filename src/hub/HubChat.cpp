#include "hub/HubChat.h"

#include "platform/movie/Layout.h"
#include "ui/LocaleManager.h"
#include "ui/UIUtil.h"

namespace ZOL {

using movie::MovieClip;

HubChat::HubChat(const ButtonBase::Clip& hudBottom, std::function<void()> click)
    : _hudBottom(hudBottom), _strip(UIUtil::findUIElem<MovieClip>(hudBottom, "hud_chat")),
      _back(UIUtil::findUIElem<MovieClip>(_strip, "hud_chat_back"), [click](bool) { click(); }),
      _message(UIUtil::findUIElem<MovieClip>(_strip, "text_chat_msg1"), [click](bool) { click(); }) {
    showNewest();
    onMessage.add(this, &HubChat::onNewMessage);
}

HubChat::~HubChat() { onMessage.remove(this, &HubChat::onNewMessage); }

void HubChat::showNewest() {
    const auto message = newest();
    UIUtil::setUIVisible(_strip, "text_chat_msg1", message.has_value());
    UIUtil::setUIVisible(_strip, "hint", !message);
    UIUtil::setUIText(_strip, "hint",
                      LocaleManager::text(usualTab() == SocialTab::Guild ? "chat_hint_clan" : "chat_hint_local"));
    if (!message) return;
    UIUtil::setUIText(_strip, "text_chat_msg1/user_name", message->userName);
    UIUtil::setUIText(_strip, "text_chat_msg1/message", message->text);
}

void HubChat::onNewMessage(bool isUnread) {
    showNewest();
    const auto note = UIUtil::findUIElem<MovieClip>(_strip, "cta");
    if (note && isUnread && _hiddenHeight == 0) note->gotoAndPlay("animated"); // who reads the chat needs no sign
}

void HubChat::calm() {
    if (const auto note = UIUtil::findUIElem<MovieClip>(_strip, "cta")) note->gotoAndPlay("init");
}

void HubChat::moveBar(float distance) {
    _hudBottom->setY(_hudBottom->y() + distance);
    if (auto& bottom = movie::Layout::lengthsOf(*_hudBottom).bottom) bottom->value -= distance; // in other windows, too
    if (const auto tabs = UIUtil::findUIElem(_hudBottom, "hud_tabs")) tabs->setY(tabs->y() - distance);
}

void HubChat::hide() {
    if (!_strip || _hiddenHeight != 0) return;
    _hiddenHeight = _strip->height();
    _strip->setVisible(false);
    moveBar(_hiddenHeight);
}

void HubChat::show() {
    if (_hiddenHeight == 0) return;
    _strip->setVisible(true);
    showNewest(); // perhaps of another channel now
    moveBar(-std::exchange(_hiddenHeight, 0));
}

} // namespace ZOL
