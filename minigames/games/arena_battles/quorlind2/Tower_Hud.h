#pragma once
#include "engine/draw/camera.h"
#include "engine/ui/graphic.h"
#include "minigames/games/arena_battles/quorlind2/Kit.h"

namespace Quorlind2 {

// How a number moves over its life, from 0 to 1.
struct HpFlyAnimation {
    float DurationTime = 0.5f;
    Curve ScaleCurve, OffsetXCurve, OffsetYCurve;  // the last one is along the field
};

// The canvas above the battlefield: numbers that fly off whoever is hurt, and health bars. All its pieces are made early, parked far
// away, and used again.
class Tower_Hud : public WithInstance<Tower_Hud> {
public:
    enum Style { Normal, Role, Boss };  // of bars; boss bars have a mark

    bool NeedHpFly = true, NeedHpBarEffect = true;  // numbers at all; bars that shrink instead of jumping
    float HpBarRefreshTime = 0.02f;
    Ref<SceneObject> HpBar, HpBar_Role, HpBar_Boss;
    Vector3 HpBarTextOffset, HpBar_RoleTextOffset, HpBar_BossTextOffset;
    float BossHp_bossIconPosOffset = 20, BossHp_widthOffset = 24, Hp_bossIconPosOffset = 6, Hp_widthOffset = 10;
    Ref<SceneObject> RoundTip, HpFly, NumText;
    Vector3 RoundTipOffset, BossRoundTipOffset, NumPosOffset;
    List<HpFlyAnimation> NormalHpFlyAnimations, CritHpFlyAnimations, SmallCritHpFlyAnimations, BigCritHpFlyAnimations;
    Color color0{1, 1, 1}, color1{1, 0, 0}, color2{0, 0, 0}, color3{1, 0, 1}, color4{0, 1, 1}, color5{1, 0.4f, 0}, color6{1, 0.6f, 0},
        color7{0, 1, 0}, color8{0.47f, 0.47f, 0.47f};

    void Awake() override;
    void LateUpdate() override;

    // isCrit: 1 and 2 small, 3 big. barStyle 0: no bar, 2: with the boss's mark. A negative damage heals.
    void FlyHp(Ref<Transform> target, int hp, int maxHp, int damage, int isCrit, int barStyle, int style, int colorIndex, int languageID);
    void Despawn(Ref<Transform> target);  // its bar
    void SetHpVisible(Ref<Transform> target, bool isShow);
    void UpdateRoundTip(Ref<Transform> target, int value, int style);
    void DespawnRoundTip(Ref<Transform> target);
    void SetNumText(Ref<Transform> target, int num);  // below 1: none
    Ref<Transform> GetHudCanvas() const { return transform; }
    Ref<Camera> GetHudCamera() const { return m_camera; }
    static double ConvertToKMG(double data, std::string& unit, int decimalPlaces);

private:
    struct Size {
        float width = 160, height = 13;
        Vector2 value, mark;  // where the value bar and the boss's mark stand in the template
    };
    struct HpBarData {
        int style = 0;
        Ref<RectTransform> bar, background, value, mark;
        Ref<Text> label;
        Ref<CanvasGroup> markGroup;
        Ref<Transform> target;  // none: free
        double time = -1;       // of the last accepted change
        float goal = 0, full = 0, height = 0, step = 0;
        float delay = 0;  // until the background follows
        void Scale(Vector3 size) const;
    };
    struct HpFlyData {
        Ref<Text> text;
        bool used = false;
        float time = 0;
        Vector3 start;
        HpFlyAnimation animation;
    };
    struct RoundTipData {
        int style = 0;
        Ref<Transform> tip;
        Ref<Text> label;
        Ref<Transform> target;
    };

    Ref<Transform> Make(const Ref<SceneObject>& original, bool behind);
    Ref<Text> Lift(const Ref<Transform>& piece);  // its label, in front of all pieces
    void createHud(int style);
    void ChangeWidthByBarStyle(HpBarData& bar, int barStyle);
    HpBarData* BarOf(const Ref<Transform>& target, int style = -1);  // -1: the first of any style
    HpBarData& addHpBar(Ref<Transform> target, int style, int barStyle);
    HpFlyData& getHpFly();
    void FlyNumber(Ref<Transform> target, int damage, int isCrit, int style, int colorIndex);
    void Release(HpBarData& bar);
    void MoveNumbers();
    void MoveBars();
    bool Shrink(const Ref<RectTransform>& rect, const HpBarData& bar) const;  // true: it was there already

    Ref<Camera> m_camera;
    Size m_sizes[3];
    std::deque<HpBarData> m_hpBarList;
    std::deque<HpFlyData> m_hpFlyList;
    std::deque<RoundTipData> m_roundTipList;
    float m_currentTime = 0;  // since the bars moved
    Ref<Text> m_numText;
    Ref<Transform> m_numTarget;
};

}
