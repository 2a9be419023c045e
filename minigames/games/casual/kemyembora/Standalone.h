#pragma once
#include "minigames/games/casual/kemyembora/KemYemboraEnter.h"
#include "minigames/kits/small/FixedText.h"

// Left from a time when the game was an app of its own. None of our levels carries these.
namespace KemYembora {

// The app's menu: its levels were scenes 1 to 30, then random ones.
class ui : public Component {
public:
    static inline Ref<ui> instance;
    static inline std::string privacyAddress;  // none yet
    Ref<SceneObject> privacyPolicy;

    void Awake() override { instance = this; }
    void Start() override;
    void nextlevel();
    void restart();
    void PP();
    void Ads() {}
    void Vibrations() {}
};

// Loads the scene where the player had stopped.
class levelloder : public Component {
public:
    void Start() override;
};

class levelnumber : public kits::FixedText {
public:
    std::string GetText() const override;
};

// Water that moves by its texture.
class offsettest : public Component {
public:
    float scrollSpeed = 0.05f, offset = -0.5f;
    bool waterin = false, waterout = false;

    void Update() override;
};

class rotater : public Component {
public:
    bool over = false;
    void Start() override { over = true; }
};

}
