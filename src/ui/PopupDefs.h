// Popups that the server announces with the login. Each is shown once, at a moment when popups may come.
#pragma once

#include "client/VexoSingleton.h"
#include "core/ASArray.h"
#include "core/ASObject.h"
#include "core/Reflected.h"
#include "defs/ConditionChecksTest.h"

#include <functional>
#include <string>
#include <vector>

namespace ZOL {

using namespace QuenCore;

class PopupDefs : public ClientCore::VexoSingleton<PopupDefs> {
public:
    struct PopupDef {
        std::string id;
        std::string headerText, bodyText, okButtonText, dismissButtonText; // keys of texts
        std::string okButtonAction, dismissAction;                         // tutorials that the answers start
        std::string screenClass, swfResourcePath;
        ObjectRef screenParams;
        std::vector<ConditionChecksTest> clientTests; // all must hold

        REFLECTED(PopupDef);
    };

    void init(const ASArray& popups); // adds them to those there are
    // Queues what the player hasn't seen yet. The modes' main screens call it when they come to the front.
    void enqueueUnseenPopups() const;

    std::vector<PopupDef> popupDefs;
};

} // namespace ZOL
