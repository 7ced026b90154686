#include "social/screens/ChatUI.h"

#include "core/Culture.h"
#include "core/Date.h"
#include "core/Log.h"
#include "core/Strings.h"
#include "core/WhileAlive.h"
#include "defs/CommonDefs.h"
#include "net/ServerKeys.h"
#include "platform/movie/TextField.h"
#include "social/ClanManager.h"
#include "social/screens/ChatScreen.h"
#include "social/screens/ClanInfoScreen.h"
#include "social/screens/PlayerTexts.h"
#include "ui/LocaleManager.h"
#include "ui/SyncScreen.h"
#include "ui/UIUtil.h"

#include <algorithm>
#include <set>
#include <utility>

namespace ZOL {

using movie::MovieClip;
using movie::TextField;
using ZolCore::Clan::ClanManager;

namespace {

// Makes the message's place as high as its text, and moves what lies below.
void setMessageText(const MovieClipPtr& row, const std::string& text) {
    const auto field = UIUtil::findUIElem<TextField>(row, "content/message_text");
    if (!field) {
        Log::Error("NULL on _setMessageText in ChatUI");
        return;
    }
    const float before = field->height();
    field->setScaleToFit(false);
    field->setMultiline(true);
    field->setText(text);
    const float height = field->textBounds().height, growth = height - before;
    field->setHeight(height);
    for (const char* part : {"bounds", "content/bg"})
        if (const auto clip = UIUtil::findUIElem(row, part)) clip->setHeight(clip->height() + growth);
    if (const auto time = UIUtil::findUIElem(row, "content/timestamp")) time->setY(time->y() + growth);
}

// What a message of the server's says.
std::string newsIn(const ChatMessage& message) {
    const ObjectRef values = PlayerTexts::shown(*message.meta);
    values->put("name", LocaleManager::fromPlayer(message.name));
    return LocaleManager::text(message.msg, values.get());
}

Date dateOf(std::int64_t milliseconds) {
    Date date;
    date.setTime(milliseconds);
    return date;
}

} // namespace

ChatUI::ChatUI(ChatScreen& parent, const MovieClipPtr& content) : _parent(parent), _content(content) {
    _inputField = UIUtil::findUIElem<TextField>(content, "compose/label");
    if (_inputField) {
        _inputField->maxCharacters = CommonDefs::instance()->chatDefs.maxCharsPerMsg;
        _inputField->setText("");
        _inputField->submit = [this] { sendChatMessage(); };
        _inputField->goesOn = true;
    }
    content->gotoAndStop("default");
    _scrollArea_Regular = makeList("chat_area", 40);
    content->gotoAndStop("guild");
    _scrollArea_Guild = makeList("chat_area_guild", 30);
    _scrollDownNotif = UIUtil::findUIElem<MovieClip>(content, "scroll_down_notif");
    _scrollDown = UIUtil::createButton(_scrollDownNotif, [this] { list().tweenToEnd(); });
}

ChatUI::~ChatUI() {
    if (_inputField) _inputField->submit = nullptr;
    leave();
}

std::unique_ptr<ScrollAreaMultiPool> ChatUI::makeList(const char* name, float endPadding) {
    auto made = std::make_unique<ScrollAreaMultiPool>(
        UIUtil::findUIElem<MovieClip>(_content, name), ScrollArea::Direction::VERTICAL,
        ScrollListLayout{.itemPadding = 8, .beginPadding = 30, .endPadding = endPadding});
    const auto animateIn = [this](const MovieClipPtr& row) {
        if (_displayedFirstMessages) row->gotoAndPlay("idle");
    };
    const auto add = [&](ChatMessageType type, const char* symbol, auto render) {
        made->registerItemType<ChatMessagePtr>(
            type, std::string("UI/ChatScreen.swf:") + symbol,
            [render](const MovieClipPtr& row, const ChatMessagePtr& message, int) {
                render(row, message);
                row->gotoAndStop("idle");
            },
            animateIn);
    };
    const auto player = [this](const MovieClipPtr& row, const ChatMessagePtr& message) { renderPlayer(row, *message); };
    add(ChatMessageType::Sent, "MessageSent", player);
    add(ChatMessageType::Received, "MessageReceived", player);
    add(ChatMessageType::System, "MessageAlert",
        [](const MovieClipPtr& row, const ChatMessagePtr& message) { renderAlert(row, *message); });
    add(ChatMessageType::Dialog, "MessageDialogue",
        [this](const MovieClipPtr& row, const ChatMessagePtr& message) { renderDialog(row, *message); });
    return made;
}

// ---- the channel

void ChatUI::init(const std::string& activeChannel, bool isClanChannel) {
    leave();
    _scrollArea_Regular->clear();
    _scrollArea_Guild->clear();
    _receivedMessages.clear();
    _displayedFirstMessages = false;
    _isClanChannel = isClanChannel;
    _canRecruit = ClanManager::instance()->permissions().canRecruit();
    _activeChannel = activeChannel;
    ChatManager& chat = *ChatManager::instance();
    if (_inputField) _inputField->setText(std::exchange(chat.drafts[activeChannel], ""));
    _updateClanHeader();
    _scrollArea_Regular->setEnabled(!isClanChannel);
    _scrollArea_Guild->setEnabled(isClanChannel);
    UIUtil::setUIText(_content, "compose/hint",
                      LocaleManager::text(isClanChannel ? "chat_hint_clan" : "chat_hint_local"));

    _messageUpdate = chat.subscribeToChannel(activeChannel, [this](ChatChannel&, const auto&) { showMessages(); });
    chat.setLastChannel(activeChannel);
    showMessages();
}

void ChatUI::leave() {
    ChatManager* chat = ChatManager::instance(); // none when the game starts over
    if (chat && !_activeChannel.empty()) {
        chat->unsubscribeToChannel(_activeChannel, _messageUpdate);
        if (_inputField) chat->drafts[_activeChannel] = _inputField->text(); // what is meant for the clan stays there
    }
    _activeChannel.clear();
}

void ChatUI::_updateClanHeader() {
    _content->gotoAndStop(_isClanChannel ? "guild" : "default");
    const auto clan = ClanManager::instance()->currentClanInfo;
    const auto header = UIUtil::findUIElem<MovieClip>(_content, "guild_header");
    if (!_isClanChannel || !clan || !header) return;
    const GlobalUI::GuildHeader title = PlayerTexts::headerOf(*clan);
    GlobalUI::populateGuildHeader(UIUtil::findUIElem<MovieClip>(header, "guild_title"), &title);
    UIUtil::setUIText(header, "guild_stats",
                      LocaleManager::text("clan_stats", {{"memberCount", std::int64_t(clan->clanMemberMap.size())},
                                                         {"max", CommonDefs::instance()->clanDefs.memberLimit},
                                                         {"clanMetaScore", clan->clanMetaScore}}));
    UIUtil::setUIText(header, "guild_points", Culture::number(clan->clanMetaScore));
    UIUtil::setUIVisible(header, "guild_online_amount", false);
    _clanInfo =
        UIUtil::createButton(header, "guild_info", LocaleManager::text("clan_info_btn"), [this] { showClanInfo(); });
}

// Ranks stand beside the names, and requests have buttons for those who may answer.
void ChatUI::onClanChanged() {
    if (_canRecruit != ClanManager::instance()->permissions().canRecruit())
        return init(std::string(_activeChannel), _isClanChannel);
    _updateClanHeader();
    list().refreshAllItems();
}

void ChatUI::showClanInfo() { _parent.addChild(ClanInfoScreen::factory(ClanManager::instance()->currentClanInfo)); }

// ---- messages

ChatUI::ChatMessageType ChatUI::typeOf(const ChatMessage& message) const {
    if (!message.isSystemMessage) return message.isSelfMessage ? ChatMessageType::Sent : ChatMessageType::Received;
    const bool asks = message.msg == Server::DBClan::kChatMessage_joinRequest && !message.isHandled();
    return asks && _canRecruit ? ChatMessageType::Dialog : ChatMessageType::System;
}

// Brings the list up to date with what the channel holds. One that was refused goes, an answered request comes again.
void ChatUI::showMessages() {
    const auto held = ChatManager::instance()->getChatMessages(_activeChannel);
    UIUtil::setUIVisible(_content, "silence", held && held->empty());
    if (!held) return;
    const std::set<ChatMessagePtr> all(held->begin(), held->end());
    for (std::size_t i = _receivedMessages.size(); i-- > 0;)
        if (!all.contains(_receivedMessages[i])) removeRow(i);
    const std::set<ChatMessagePtr> listed(_receivedMessages.begin(), _receivedMessages.end());
    const bool wasAtEnd = list().isScrolledToEnd();
    bool isNew = false, isOwn = false;
    for (const ChatMessagePtr& message : *held) {
        if (listed.contains(message)) continue;
        _receivedMessages.push_back(message);
        list().addItemEnd(typeOf(*message), message);
        isNew = true;
        isOwn = isOwn || message->isSelfMessage;
    }
    // Whoever reads what was said before isn't torn away from it.
    if (isNew && (wasAtEnd || isOwn || !_displayedFirstMessages)) list().jumpToEnd();
    _displayedFirstMessages = _displayedFirstMessages || isNew;
    ChatManager::instance()->markLastChannelRead();
}

void ChatUI::removeRow(std::size_t index) {
    _receivedMessages.erase(_receivedMessages.begin() + std::ptrdiff_t(index));
    list().deleteItem(int(index));
}

void ChatUI::renderPlayer(const MovieClipPtr& row, const ChatMessage& message) const {
    UIUtil::setUIText(row, "content/name_text", LocaleManager::fromPlayer(message.name));
    setMessageText(row, LocaleManager::fromPlayer(message.msg));
    UIUtil::setUIText(row, "content/timestamp/txt", Culture::dateAndTime(dateOf(message.time)));
    UIUtil::setUIVisible(row, "content/position_text", _isClanChannel);
    const auto clan = ClanManager::instance()->currentClanInfo;
    if (_isClanChannel && clan)
        UIUtil::setUIText(row, "content/position_text", PlayerTexts::nameOf(clan->getMemberRank(message.user)));
}

void ChatUI::renderAlert(const MovieClipPtr& row, const ChatMessage& message) {
    UIUtil::setUIText(row, "content/message_text", newsIn(message));
}

void ChatUI::renderDialog(const MovieClipPtr& row, const ChatMessage& message) {
    UIUtil::setUIText(row, "content/title_text", newsIn(message));
    for (const bool isApproved : {true, false})
        UIUtil::keepButton(
            UIUtil::createButton(row, isApproved ? "content/positive_btn" : "content/negative_btn",
                                 LocaleManager::text(isApproved ? "dialog_accept_btn" : "dialog_reject_btn"),
                                 [this, time = message.time, isApproved] { answer(time, isApproved); }));
}

// The server tells the answered request anew, which takes the place of the question.
void ChatUI::answer(std::int64_t request, bool isApproved) {
    const PromisePtr answered = ClanManager::instance()->answerJoinRequest(request, isApproved);
    SyncScreen::showUntil(answered);
    answered->always(whileAlive(&_parent, [this] {
        if (_activeChannel.empty()) return;
        SyncScreen::showUntil(ChatManager::instance()->refreshChannelMessages(_activeChannel));
    }));
    answered->fail(whileAlive(
        &_parent, [this] { UIUtil::InfoPanelFormated(&_parent, "clan_failed_header", "clan_answer_failed"); }));
}

// ---- writing

void ChatUI::sendChatMessage() {
    const std::string text = _inputField->text();
    if (Strings::trim(text).empty()) return;
    const PromisePtr posted = ChatManager::instance()->postChatMessage(_activeChannel, text);
    posted->fail([] { Log::Warn("submitting a clan message failed"); });
    posted->fail(whileAlive(&_parent, [this, text, channel = _activeChannel] { // he may send it once more
        if (channel == _activeChannel && _inputField->text().empty()) _inputField->setText(text);
        ChatManager* chat = ChatManager::instance();
        if (chat && channel != _activeChannel && chat->drafts[channel].empty()) chat->drafts[channel] = text;
    }));
    _inputField->setText("");
    showMessages();
}

void ChatUI::onUpdate(float dt) {
    const float height = list().ClipRect().height;
    const bool wasAtEnd = list().isScrolledToEnd();
    list().onUpdate(dt);
    if (wasAtEnd && list().ClipRect().height != height) list().jumpToEnd(); // in another window, too
    if (_scrollDownNotif) _scrollDownNotif->setVisible(!list().isScrolledToEnd());
    UIUtil::setUIVisible(_content, "compose/hint", _inputField && _inputField->text().empty());
}

} // namespace ZOL
