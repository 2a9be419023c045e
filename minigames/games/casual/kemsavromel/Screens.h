#pragma once
#include "engine/ui/graphic.h"
#include "minigames/games/casual/kemsavromel/KemSavromelEnter.h"
#include "minigames/kits/small/TextOutline.h"

namespace KemSavromel {

class UIStart : public Component {
public:
    Ref<Text> TextTitle;
    void Start() override { TextTitle->text(TextOf(300065)); }
    void StartGame();
};

class UIMain : public Component {
public:
    void ResetGame() { KemSavromelEnter::Instance()->Again(); }
    void BackGame() { KemSavromelEnter::Instance()->GiveUp(); }
};

// The crowd's age, above it.
class UIHeadBar : public Component {
public:
    Ref<Text> YearsText, YearsTextTitle;
    Ref<Transform> Root;
    void Start() override { YearsTextTitle->text(TextOf(300064)); }
    void Update() override;
};

// Health bars of strong enemies.
class UIBlood : public Component {
public:
    Ref<Template> BloodImage;
    Ref<SceneObject> AddBlood() { return Instantiate(BloodImage, transform); }
};

// Numbers over those who are hit. Nothing opens it.
struct InscriptionStruct {
    Ref<SceneObject> Text;
    Ref<Transform> Actor;
};
class UIInscription : public Component {
public:
    Ref<Template> Text;
    List<InscriptionStruct> Texts;

    void Update() override;
    void SpawnDamageText(Ref<Transform> actor);
};

class UIFailed : public Component {
public:
    void ResetGame() { UIManager::Instance()->CloseUI(kem::UIType::UIFailed); }
};
class UIChooseLevel : public Component {
public:
    Ref<SceneObject> root, btn;
};

class TextOutline : public kits::TextOutline {};

}

namespace KemSavromel::Script {
using KemSavromel::TextOutline;
namespace UI {
using KemSavromel::UIStart, KemSavromel::UIMain, KemSavromel::UIHeadBar, KemSavromel::UIBlood, KemSavromel::InscriptionStruct,
    KemSavromel::UIInscription, KemSavromel::UIFailed, KemSavromel::UIChooseLevel;
}
}
