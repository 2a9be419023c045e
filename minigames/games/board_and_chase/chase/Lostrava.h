#pragma once
#include "engine/animation/animator.h"
#include "engine/ui/controls/controls.h"
#include "minigames/games/board_and_chase/chase/ChaseEntry.h"
#include "minigames/games/board_and_chase/chase/Police.h"

// The smaller chase: one grandma and one box at most, and the result is told at once.
namespace Lostrava {
using namespace engine;
using Chase::AIController;

// Loads a level, which is one template.
class Entry : public Chase::ChaseEntry {
public:
    void Success() override { Report(true, "Success"); }

protected:
    explicit Entry(const char* assets);
    void LoadLevel() override;
    virtual void Furnish() {}  // the level plays
};

// The entry of the plain game.
class LostravaEnter : public Entry, public tq::Singleton<LostravaEnter> {
public:
    LostravaEnter() : Entry("lostrava") {}
};

// Captions, buttons and the picture of the result.
class GamePanel : public Chase::Member {
public:
    Ref<Button> btnRestart, btnBack, btnVirbrator;
    Ref<Text> txtLevel;
    Ref<Image> btnImg;  // of the vibration switch
    Ref<Image> imgSuccess, imgFail;
    Ref<Sprite> vibratorOnSprite, vibratorOffSprite;

    void Init(const Entry& entry);
    void SetHide();
    void ShowEndImg(bool isSuccess);
    void UpdateInfo(bool isVibratorEnable) { btnImg->sprite(isVibratorEnable ? vibratorOnSprite : vibratorOffSprite); }
};

// The level's root.
class LevelEnter : public Component {
public:
    Ref<Lostrava::GamePanel> GamePanel;

    void Init(const Entry& entry) { GamePanel->Init(entry); }
};

// Runs the thief's turn and the grandma's after each move of the police.
class GameManager : public Chase::Referee {
public:
    Ref<AIController> grandma, box;  // either may be absent
    Ref<SceneObject> hideTheif;      // the box with the thief inside
    Event<> failCallBack, successCallBack;

    void Awake() override;
    void Update() override;
    void GrandMaMove();

private:
    void ShowBox(Ref<AIController> which, bool withThief) override;
    void End(bool won);
};

// A police piece whose animator shows the selection.
class PlayerController : public Chase::PlayerController {
public:
    void Awake() override;

private:
    void ShowChosen() override { GetComponent<Animator>()->SetBool("isChoose", isChoose); }
    void Cheer() { Hop(); }
};

// Each sound gets a source of its own.
class MusicManager : public Chase::MusicManager {
public:
    void PlayMusic(int index) override;
};

}

namespace PexLostrava {

// The copy, which loads a picture to lie behind the board.
class LostravaEnter : public Lostrava::Entry, public tq::Singleton<LostravaEnter> {
public:
    LostravaEnter() : Entry("pexlostrava") {}

private:
    void Furnish() override;
};

}
