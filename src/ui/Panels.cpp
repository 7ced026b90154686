// Buttons, questions, the busy sign and the frame of windows.
#include "core/Log.h"
#include "platform/movie/Layout.h"
#include "platform/movie/MovieLibrary.h"
#include "platform/movie/Stage.h"
#include "ui/LocaleManager.h"
#include "ui/PopupScreen.h"
#include "ui/ScreenManager.h"
#include "ui/SyncScreen.h"
#include "ui/UIUtil.h"
#include "ui/widgets/CustomButton.h"

namespace ZOL::UIUtil {

using movie::MovieClip;

namespace {

auto clickOf(Click cb, Click cbDisabled) {
    return [cb = std::move(cb), cbDisabled = std::move(cbDisabled)](bool enabled) {
        if (const Click& call = enabled ? cb : cbDisabled) call();
    };
}

} // namespace

std::unique_ptr<Button> createButton(const MovieClipPtr& clip, Click cb, Click cbDisabled) {
    return std::make_unique<Button>(clip, clickOf(std::move(cb), std::move(cbDisabled)));
}

std::unique_ptr<Button> createButton(const MovieClipPtr& root, std::string_view path, Click cb, Click cbDisabled) {
    return createButton(root, path, "", std::move(cb), std::move(cbDisabled));
}

std::unique_ptr<Button> createButton(const MovieClipPtr& root, std::string_view path, const std::string& label,
                                     Click cb, Click cbDisabled) {
    const auto clip = findUIElem<MovieClip>(root, path);
    if (!clip && !path.empty()) Log::Error("could not find movie clip child '" + std::string(path) + "'");
    auto button = createButton(clip, std::move(cb), std::move(cbDisabled));
    if (!label.empty()) button->setText(label);
    return button;
}

std::unique_ptr<Button> createButtonPress(const MovieClipPtr& clip, Button::DelegateStateChange cb,
                                          const std::string& label) {
    auto button = std::make_unique<Button>(clip, nullptr, std::move(cb));
    button->doAnalytics = false;
    if (!label.empty()) button->setText(label);
    return button;
}

void setButtonDisabledExpensive(const MovieClipPtr& clip, bool disabled) {
    const MovieClipPtr collider = findUIElem<MovieClip>(clip, "collider"); // which then has the presses
    for (const MovieClipPtr& part : {clip, collider})
        if (auto* button = part ? dynamic_cast<ButtonBase*>(part->owner()) : nullptr) {
            button->setEnabled(!disabled);
            return;
        }
    Log::Error("could not find Button attached to '" + (clip ? clip->name.text() : "<null>") + "'");
}

std::unique_ptr<CustomButton> createCustomButton(const MovieClipPtr& clip, Click cb, Click cbDisabled,
                                                 const std::string& initStatus, const std::string& label) {
    auto button = std::make_unique<CustomButton>(clip, initStatus, clickOf(std::move(cb), std::move(cbDisabled)));
    if (!label.empty()) button->setText(label);
    return button;
}

// ---- messages

namespace {

std::shared_ptr<PopupScreen> panel(BaseScreen* parent, const std::string& header, const std::string& content,
                                   unsigned flags) {
    const auto popup = PopupScreen::factory({.heading = header, .body = content, .flags = std::int32_t(flags)});
    if (parent)
        parent->addChild(popup);
    else
        ScreenManager::instance()->addScreenAtRoot(popup);
    return popup;
}

} // namespace

std::shared_ptr<PopupScreen> ConfirmationPanel(BaseScreen* popupParent, const std::string& header,
                                               const std::string& content, Click onYes, Click onNo) {
    const auto popup = panel(popupParent, header, content, PopupScreen::kShowYesButton | PopupScreen::kShowNoButton);
    popup->addResponseCallback([onYes = std::move(onYes), onNo = std::move(onNo)](unsigned answer) {
        if (answer == PopupScreen::kActionYes && onYes) onYes();
        if (answer == PopupScreen::kActionNo && onNo) onNo();
    });
    return popup;
}

std::shared_ptr<PopupScreen> InfoPanel(BaseScreen* popupParent, const std::string& header, const std::string& content) {
    return panel(popupParent, header, content, PopupScreen::kShowOKButton);
}

std::shared_ptr<PopupScreen> ConfirmationPanelFormated(BaseScreen* popupParent, const std::string& header,
                                                       const std::string& content, Click onConfirm, Click onDeny) {
    return ConfirmationPanel(popupParent, LocaleManager::text(header), LocaleManager::text(content),
                             std::move(onConfirm), std::move(onDeny));
}

std::shared_ptr<PopupScreen> InfoPanelFormated(BaseScreen* popupParent, const std::string& header,
                                               const std::string& content) {
    return InfoPanel(popupParent, LocaleManager::text(header), LocaleManager::text(content));
}

ScreenPtr showBusyCircle() {
    ScreenManager& manager = *ScreenManager::instance();
    BaseScreen* before = manager.navScreen();
    const auto busy = createScreen<SyncScreen>("UI/SyncingScreen.swf:SyncingScreen", true);
    manager.addScreenAtRoot(busy);
    if (before) before->addChild(busy); // which gets the back key again afterwards
    return busy;
}

ScreenPtr showBusyCircle(std::function<bool()> shouldClose, std::function<void()> onClose) {
    const auto busy = createScreen<SyncScreen>("UI/SyncingScreen.swf:SyncingScreen", true);
    busy->shouldClose = std::move(shouldClose);
    busy->onClose = std::move(onClose);
    ScreenManager::instance()->addScreenAtRoot(busy);
    return busy;
}

// ---- the frame of windows

namespace {

constexpr const char *kFrameFile = "UI/Template_Modal.swf", *kMaskFile = "UI/ComponentsMasks_shared.swf";
constexpr const char* kContent = "content_container/layout/content";

} // namespace

ModalTemplateResult wrapInTemplateModal(const MovieClipPtr& wrapped, const std::string& headerText,
                                        const Click& closeCallback, std::string_view layout) {
    auto& library = movie::MovieLibrary::shared();
    library.load(kFrameFile);
    library.load(kMaskFile);
    const auto frame = std::make_shared<MovieClip>("UI/Template_Modal.swf:Template_Modal");
    frame->name = "TemplateModal";
    const auto content = frame->find<MovieClip>(kContent);
    if (!content) {
        Log::Error("could not find movie clip child '" + std::string(kContent) + "'");
        return {frame, wrapped, nullptr};
    }
    content->gotoAndStop(layout);
    content->parent()->setOverflow(movie::Overflow::VISIBLE); // the middle stays there, whatever stands out on one side
    setUIText(content, "header/modal_header_text", headerText);

    const std::shared_ptr<movie::DisplayObject> parent =
        wrapped->parent() ? std::static_pointer_cast<movie::DisplayObject>(wrapped->parent()->shared_from_this())
                          : nullptr;
    const int place = parent ? wrapped->parent()->indexOf(*wrapped) : 0;
    if (const auto anchor = content->child<MovieClip>("content_anchor")) {
        anchor->addChild(wrapped);
        wrapped->setPosition(0, 0);
    }
    wrapped->add("removedFromStage", [file = wrapped->fileName()] {
        movie::MovieLibrary::shared().unload(file);
        movie::MovieLibrary::shared().unload(kMaskFile);
    });
    if (parent) static_cast<movie::DisplayContainer&>(*parent).addChildAt(frame, place);

    if (const auto vignette = frame->child<MovieClip>("vignette_container")) {
        if (const auto dimmed = vignette->child<MovieClip>("vignette"); dimmed && closeCallback)
            dimmed->add("click", movie::Listener([closeCallback] { closeCallback(); }));
        const movie::Point size = getGlobalScreenSize(frame->stage());
        vignette->setGlobalX(0);
        vignette->setGlobalY(0);
        vignette->setGlobalWidth(size.x);
        vignette->setGlobalHeight(size.y);
        movie::Layout::lengthsOf(*vignette).fill = true; // another window, too
    }
    if (const auto bg = content->child<MovieClip>("bg")) {
        if (const auto edge = bg->child<MovieClip>("frame")) {
            edge->stop();
            bg->addChildAt(edge, 0);
            edge->setX(edge->x() + 3);
            edge->setWidth(edge->width() + 4);
        }
        const auto texture =
            std::make_shared<MovieClip>("UI/Components_Global_MainBackground.swf:DefaultBackdrop_shared");
        texture->name = "bg_texture";
        texture->setOverflow(movie::Overflow::VISIBLE);
        texture->mouseEnabled = texture->mouseChildren = false;
        texture->setPosition((bg->width() - texture->width()) * 0.5f, 0);
        bg->addChildAt(texture, 0);
    }
    setTemplateModalBG(wrapped, frame);
    auto closeButton = createButton(content, "header/close_button", closeCallback);
    if (!closeCallback) closeButton->setVisible(false);
    return {frame, wrapped, std::move(closeButton)};
}

void wrapInTemplateModalUpdateHeaderText(const MovieClipPtr& modalRoot, const std::string& headerText) {
    setUIText(modalRoot, std::string(kContent) + "/header/modal_header_text", headerText);
}

void setTemplateModalBG(const MovieClipPtr& wrapped, const MovieClipPtr& templateModal) {
    const auto content = findUIElem<MovieClip>(templateModal, kContent);
    const auto bg = findUIElem<MovieClip>(content, "bg"), frame = findUIElem<MovieClip>(bg, "frame");
    const auto anchor = findUIElem(content, "content_anchor"), bounds = findUIElem(wrapped, "bounds");
    if (!bg || !frame || !anchor) return;
    if (bounds) frame->setHeight(bg->scaleY() * bounds->height() / wrapped->scaleY() / anchor->scaleY());
    content->setY(-(bg->y() + frame->height()) * 0.5f); // in the middle of the screen

    const auto mask = std::make_shared<MovieClip>("UI/ComponentsMasks_shared.swf:ModalMask_shared");
    mask->name = "mask";
    mask->stop();
    mask->setX(frame->x() + 4);
    mask->setWidth(frame->width() - 7);
    mask->setHeight(frame->height());
    if (const auto former = bg->child("mask")) bg->removeChild(former);
    bg->addChildAt(mask, 0);
    if (const auto texture = bg->child("bg_texture")) texture->setMask(mask);
}

} // namespace ZOL::UIUtil
