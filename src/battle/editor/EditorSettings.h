// The waves of a battle: how many there are, which one is edited, its size, and what it is fought with.
#pragma once

#include "core/Text.h"

#include <string>
#include <vector>

namespace ZOLBattle {
class BattleWaveDef;
}

namespace ZOL {

class BattleEditor;
using QuenCore::Text;

class EditorSettings {
public:
    explicit EditorSettings(BattleEditor& editor) : _editor(editor) {}
    void bind();
    void updateTexts();

private:
    // One of the things that data define, by name. The first entry stands for none.
    struct Choice {
        const char *key, *path;
        std::vector<std::string> entries;
        Text (*get)(const ZOLBattle::BattleWaveDef& wave);
        void (*set)(ZOLBattle::BattleWaveDef& wave, Text id);
    };

    std::vector<Choice> choices() const;
    void choose(const Choice& choice, int step);
    void _changeGridSize(int stepX, int stepY);
    void _changeWaveCount(int count);
    void askWaveCount(const char* heading, int step);

    BattleEditor& _editor;
    std::vector<Choice> _choices;
};

} // namespace ZOL
