#pragma once
#include "minigames/games/app_shell_a/torvenik/PlayerControl.h"

namespace TorvenikEnter {

// A card of the offer before a level: an item that strengthens the hero for that level. No level makes such an offer.
class ChooseItem : public Component {
public:
    enum class BuyITemType { Skill_0, Skill_1, Skill_2, Skill_3, Skill_4, Skill_5, Skill_6, Skill_7 };
    using enum BuyITemType;

    bool clickBool = false;  // taken
    BuyITemType buyITemType{};
    Ref<SceneObject> getBtn1, getBtn2;
    Ref<Image> takenMark;
    List<Ref<Text>> textList;          // what it is worth
    List<Ref<Image>> bg, icon, icon2;  // frame, picture and badge: of the card, and of the copy that flies to the hero
    List<Ref<Text>> skillName;
    int index = 0;  // the tier

    void Init(BuyITemType item);
    void BtnClick(Ref<SceneObject> button);
    void ChangeBg();
    void AddItem();

private:
    float Worth() const;
    void Apply();
};

}
