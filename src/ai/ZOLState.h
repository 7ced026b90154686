// What an agent knows of its world. Nothing follows from a ZOLState: it collects sentences only.
#pragma once

#include "ai/KnowledgeBase.h"
#include "core/Value.h"

#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace ZOLCore {

class IState {
public:
    virtual ~IState() = default;
    virtual void tell(std::string_view aSentence) = 0;
    virtual bool ttEntails(const Sentence& alpha) = 0;
};

class ZOLState : public IState {
public:
    // A ParserException when it is no sentence.
    void tell(std::string_view aSentence) override { kb.tell(plp.parse(aSentence)); }
    bool ttEntails(const Sentence&) override { return false; }

    KnowledgeBase kb;

private:
    PLParser plp;
};

enum class EnviromentAction : std::int32_t { PlaceSquad = 0 };

class BaseEnviroment {
public:
    virtual ~BaseEnviroment() = default;
    virtual double act(EnviromentAction action, const std::map<std::string, QuenCore::Value>& pars) = 0;
    virtual std::vector<std::function<void()>> getLegalActionSet() = 0;
    virtual ZOLState getState() = 0;
};

} // namespace ZOLCore
