// What somebody says in a tutorial, over all screens.
#pragma once

#include "tutorials/model/Tutorial.h"

namespace ZOL {

class ShowPopupCommand : public TutorialCommand {
public:
    void execute(StateData& data) override;
    REFLECTED_VIRTUAL(ShowPopupCommand);

private:
    ObjectRef _getBodyContext() const;
};

class ClosePopupCommand : public TutorialCommand {
public:
    void execute(StateData& data) override;
    REFLECTED_VIRTUAL(ClosePopupCommand);
};

} // namespace ZOL
