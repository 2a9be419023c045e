#pragma once
#include "engine/ui/controls/controls.h"
#include "minigames/games/app_shell_a/gastrel/meta/Dialogs.h"
#include "minigames/kits/shell_a/Tables.h"

namespace GastrelEnter {

// A skin or a floor. Only those of type 2 can be bought.
struct SkinInInfo {
    int id = 0;
    std::string nameEnglish, nameChinese;
    int type = 0, price = 0;
};
class SkinConfig : public shella::Config<SkinInInfo> {
    SkinInInfo Read(shella::Row row) const override;
};

// Two tables that this game only holds.
struct SkillInfo {
    int id = 0;
    std::string name;
    int percent = 0;
    std::string Des;
};
class SkillConfig : public shella::Config<SkillInfo> {
    SkillInfo Read(shella::Row row) const override;
};
struct SkillDetailedInfo {
    int id = 0;
    List<int> percentList, skillList;
};
class SkillDetailedConfig : public shella::Config<SkillDetailedInfo> {
    SkillDetailedInfo Read(shella::Row row) const override;
};

// Shows the skins and floors, and sells them. What is bought is worn at once.
class SkinDlg : public BaseDlg {
public:
    Ref<Animation> anim;
    Ref<SceneObject> Light;
    List<Ref<SceneObject>> infos;       // the tabs: skins, floors, trails
    List<Ref<SceneObject>> midBtns;     // two for each tab: chosen, not chosen
    List<Ref<SceneObject>> buttomBtns;  // what can be done with the item: for type 4, 2 (buy) and 3
    Ref<Text> lPrice;
    List<Ref<Sprite>> frame;  // of an item that isn't looked at, of one that is and is owned, of one that isn't owned
    List<Ref<Image>> skinFrame, skinLock, floorFrame, floorLock;
    List<Ref<SceneObject>> skinAvator, floorAvator;  // seen while looked at
    int infoId = 0, skinId = 0, floorId = 0;

    void OnShow(Value obj) override;
    void OnHide() override;
    void BtnClickList(Ref<SceneObject> btn);
    void FreshInfo();
    void InitSkin(bool isFirst);
    void InitFloor(bool isFirst);
    void BuySkin();
    void BuyFloor();

private:
    void Frame(int looked, const List<bool>& owned, const List<Ref<Image>>& frames, const List<Ref<Image>>& locks,
               const List<Ref<SceneObject>>& figures);
    const SkinInInfo* Looked() const;  // on the present tab
    void Offer();                      // says what can be done with it
    static bool Buy(const SkinInInfo* info, List<bool>& owned, int& worn);

    RunHold hold_;
};

}
