#pragma once
#include "minigames/games/rope_and_water/pellivar/MyGameManager.h"

namespace Pellivar {

class CaiLiao;
class CrowControl;
class DuoGuanPinScr;
class PingScr;

// The scene of a level: fills the bottles, gives the crows their turns, plays the computer's side and decides after each drop.
class CjControle : public Component {
public:
    Ref<Transform> water;  // a drop, for the spouts
    Ref<CrowControl> myCrow, AiCrow;
    Ref<PingScr> pinscr, ai_pinscr;              // the bottles of layouts 0, 1 and 3
    Ref<DuoGuanPinScr> duopinscr, duoai_pinscr;  // of the others; the same one in layouts 4 and 5
    int xu = 0, ai_xu = 0;                       // which tube each side fills in layout 2
    int rushuino = 0;                            // materials that got stuck: two, and no bottle decides any more
    static inline bool plass = false;            // whose crow recovers when a shared bottle is cleared: the player's

    Vector3 GetPlayerPing();  // where the crows let go
    Vector3 GetAIPing();
    Vector3 GetAIDingPing();
    void PlayerAddCaiLiao(Ref<CaiLiao> jiadewu);
    void AddCaiLiao(Ref<CaiLiao> jiadewu);

    void PlayclickOk();
    void StarMove(float x, float y, float z);
    void AiClick() { CallLater("AiMove", 0.2f); }
    void AiMove();
    void AiStarMove(float x, float y, float z);
    void MoveOver();
    void StopCao();
    void GoCao();

    // What a side's bottle says: 1 won, 2 and 3 lost.
    int Playwin() const;
    int AIwin() const;
    bool GetYing(bool isplaya) const;  // it holds hardened poison
    void KunWuYa(bool isplay);
    void KunJie(bool isplay);
    void XiaoYingtrue() { Clear(true); }
    void XiaoYingFlase() { Clear(false); }
    bool LiuTong();
    void SuiAikou(bool issui);

    void Shua();
    void ShuaAiClick();
    void OverGame() { CallLater("OeOver", 1); }
    void OeOver();

    void Awake() override;
    void Start() override;

private:
    void Clear(bool player);
    bool Decided(bool playerFirst);
    void Mark(bool player, bool computer);
};

}
