#pragma once
#include "engine/core/component.h"
#include "engine/ui/rich-text.h"

// Times the steps of something, for developers.
class LogHelp {
public:
    static std::shared_ptr<LogHelp> Instance();
    void Log(const std::string& title);
    void Reset();
    void PrintAll();                                                            // newest first, also into a file
    static void SaveText(const std::string& path, const std::string& content);  // throws Error
    static std::string clipboard();
    static void clipboard(const std::string& text);

    engine::List<std::string> cache;

private:
    int64_t startTime = 0, last = -62135596800000;  // ms since 1970; the year 1
};

// Logs what happens to its object.
class GameObjectLifeTest : public engine::Component {
public:
    void Awake() override;
    void Start() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnBecameVisible() override;
    void OnBecameInvisible() override;
    void OnDestroy() override;

private:
    void Tell(const std::string& event) const;
    float startTime = 0;
};

// A picture of the screen for each press of the space key.
class screenshot : public engine::Component {
public:
    bool TakeAShot = false;  // an editor's switch
    void Update() override;
};

// A task for trying behaviour trees: `a1` 2 lets it succeed, 3 fail.
class Test : public engine::Component {
public:
    bool L(const std::string& m, int a1);  // whether it has succeeded
    void LVoid(const std::string& m, int a1) { L(m, a1); }
};

// What an editor shows an enumeration by.
struct EnumLabelAttribute {
    std::string label;
    engine::List<int> order = {};
};

class TestTmpOutline : public engine::Component {
public:
    engine::Ref<engine::RichTextMesh> tmptext;
    void Start() override;
};
