#include "tutorials/model/TutorialCommand.h"

#include "core/Convert.h"
#include "core/Log.h"
#include "tutorials/model/Kinds.h"

namespace ZOL {

DESCRIBE(TutorialCommand);

void TutorialCommand::add(std::string_view name, Ptr (*make)()) {
    kindsOf<TutorialCommand>()[std::string(name)] = make;
}
bool TutorialCommand::isKnown(std::string_view name) { return kindsOf<TutorialCommand>().contains(name); }

TutorialCommand::Ptr TutorialCommand::createCommandFromDef(const ObjectRef& step) {
    const std::string name = step->get("n").ToString();
    const auto kind = kindsOf<TutorialCommand>().find(name);
    if (kind == kindsOf<TutorialCommand>().end()) Log::Info("cant find command " + name);
    const Ptr command = kind == kindsOf<TutorialCommand>().end() ? std::make_shared<TutorialCommand>() : kind->second();
    command->createData = step;
    return command;
}

TutorialCommand::Ptr TutorialCommand::make(const ObjectRef& step) {
    const Ptr command = createCommandFromDef(step);
    Json::reflectJson(*step, *command);
    return command;
}

std::vector<TutorialCommand::Ptr> TutorialCommand::makeAll(const Value& steps) {
    std::vector<Ptr> commands;
    if (!steps.isArray()) return commands;
    for (const Value& step : *steps.array()) {
        if (step.isObject())
            commands.push_back(make(step.as<ObjectRef>()));
        else
            Log::Error("a tutorial's step is no object: " + step.ToString());
    }
    return commands;
}

// ---- keys

std::string TutorialCommand::text(std::string_view key, std::string_view otherwise) const {
    const Value& value = createData->get(key);
    return value.isNull() ? std::string(otherwise) : value.ToString();
}

float TutorialCommand::number(std::string_view key, float otherwise) const {
    return createData->getFloat(key, otherwise);
}

bool TutorialCommand::flag(std::string_view key, bool otherwise) const {
    const Value& value = createData->get(key);
    return value.isNull() ? otherwise : Convert::toBool(value);
}

ObjectRef TutorialCommand::object(std::string_view key) const {
    const Value& value = createData->get(key);
    return value.isObject() ? value.as<ObjectRef>() : nullptr;
}

std::vector<std::string> TutorialCommand::texts(std::string_view key) const {
    std::vector<std::string> texts;
    const Value& list = createData->get(key);
    if (list.isArray())
        for (const Value& text : *list.array()) texts.push_back(text.ToString());
    return texts;
}

} // namespace ZOL
