// One movie file: JSON whose top-level keys are symbols, except those that begin with "$".
#pragma once

#include "platform/movie/Definition.h"

#include "core/ASObject.h"

#include <map>

namespace movie {

struct Changes;
struct LoadedPicture;

class MovieFile {
public:
    // Throws a FormatError for text that is no JSON object.
    MovieFile(std::string name, std::string_view text);
    ~MovieFile();

    // Loads the movies whose symbols, styles and colours are used here by their bare names.
    void loadImports();

    void loadPictures();

    const std::string& name() const { return name_; }
    std::vector<std::string> symbolNames() const;
    // Made when first asked for. Null if there is none.
    std::shared_ptr<const ClipDefinition> symbol(const std::string& name);
    // The same with other values inside.
    std::shared_ptr<const ClipDefinition> variant(const std::string& name, const Changes& changes);
    float framesPerSecond() const { return framesPerSecond_; }

    // Of this file or of those that it imports. Null if unknown.
    QuenCore::ObjectRef findStyle(std::string_view name) const;
    const QuenCore::Value* findColor(std::string_view name) const;
    MovieFile* findOwner(std::string_view symbol); // of a symbol
    const QuenCore::Value& item(std::string_view symbol) const { return root_->get(symbol); }

private:
    template<class Look>
    auto search(Look look, int depth) const -> decltype(look(*this));

    std::string name_;
    QuenCore::ObjectRef root_, styles_, colors_;
    float framesPerSecond_ = 30;
    std::vector<std::shared_ptr<MovieFile>> imports_;
    std::vector<std::shared_ptr<LoadedPicture>> pictures_; // kept in use
    std::map<std::string, std::shared_ptr<const ClipDefinition>, std::less<>> symbols_;
    std::vector<std::string> inWork_; // symbols being made, to find those that hold themselves
};

} // namespace movie
