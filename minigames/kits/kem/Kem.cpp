/*
 * Gives a level its common services: screens made from templates on demand, sounds that cannot
 * pile up, a saved record and small helpers. LevelBase holds the UIData from which Screens makes
 * its objects, so Screens must sit below it in the scene. SaveFile keeps the record in GameData
 * and passes it through Packed and Unpacked on its way to and from the disk.
 */
#include "minigames/kits/kem/Kem.h"
#include "engine/device/app.h"
#include "engine/device/sound.h"
#include "engine/ui/pointer.h"
#include "framework/update/updater/AssetsSync.h"
#include <fstream>

using namespace engine;

DESCRIBE(kem::LevelState) { VALUES(WaitStart, Start, End) }
DESCRIBE(kem::UIType) { VALUES(UIMain, UIStart, UIChooseLevel, UIFailed, UIHeadBar, UIInscription, UIBlood) }
DESCRIBE(kem::UIStruct) { FIELDS(uiType, uiObject) }
DESCRIBE(kem::UIData, DataAsset) {
    FIELDS(uiList)
    METHODS(GetUI)
}
DESCRIBE(kem::LevelBase, Component) {
    FIELDS(uiData)
    STATE(LevelRoot, mainCamera, levelState, temp)
}
DESCRIBE(kem::Screens, Component) {
    STATE(_uiMap)
    METHODS(OpenUI, CloseUI, GetUI)
}
DESCRIBE(kem::OneShots, Component) {
    STATE(EffectDic)
    METHODS(PlaySound)
}
DESCRIBE(kem::SaveData) { FIELDS(PassLevelNum, bLight) }
DESCRIBE(kem::SaveFile, Component) {
    STATE(GameData)
    METHODS(RefreshData, GetData)
    METHOD(SaveData, [](Ref<kem::SaveFile> self) { self->Save(); })
    METHOD(SaveData, [](Ref<kem::SaveFile> self, std::shared_ptr<kem::SaveData> data) { self->Save(data); })
}
DESCRIBE(kem::FunctionLibrary) { METHODS(WaitSecondToDo, IsPointerOverUi) }

namespace kem {

// ---- the level -----------------------------------------------------------------------------------------------------------------

Ref<Template> UIData::GetUI(UIType type) const {
    // The first row of a type wins; later rows with the same type are not reached.
    auto row = std::ranges::find(uiList, type, &UIStruct::uiType);
    return row == uiList.end() ? nullptr : row->uiObject;
}

void LevelBase::Awake() {
    LevelRoot = transform;
    // The rate found here is kept in temp until OnDestroy puts it back.
    temp = Time::targetFrameRate();
    Time::targetFrameRate(60);
}
void LevelBase::OnDestroy() { Time::targetFrameRate(temp); }

// ---- managers ------------------------------------------------------------------------------------------------------------------

Ref<SceneObject> Screens::GetUI(UIType type) {
    // A reference into the map, so the new screen is stored by assigning it. Where no template is
    // found the entry stays empty and the next call looks again.
    auto& screen = _uiMap[type];
    if (screen) return screen;
    auto level = GetComponentInParent<LevelBase>();
    auto made = level && level->uiData ? level->uiData->GetUI(type) : nullptr;
    if (made) screen = Instantiate(made, level->transform);
    return screen;
}
void Screens::OpenUI(UIType type) {
    // Asked before GetUI, which fills the entry. A screen made just now keeps the active state it
    // was made with; only an older one is switched on.
    bool stands = bool(_uiMap[type]);
    if (auto screen = GetUI(type); stands) screen->SetActive(true);
}
void Screens::CloseUI(UIType type) {
    if (auto screen = _uiMap[type]) screen->SetActive(false);
}

void OneShots::PlaySound(Ref<AudioClip> clip, float time) {
    if (!clip || !object->active()) return;
    // False means locked; a missing entry or true lets the clip play. With a time of 0.1, requests
    // at 0, 0.05 and 0.12 seconds play the first and the third.
    if (auto known = EffectDic.find(clip); known != EffectDic.end() && !known->second) return;
    auto sound = CreateObject("Sound", transform);
    auto source = sound->AddComponent<AudioSource>();
    source->clip(clip);
    source->loop = false;
    EffectDic[clip] = false;
    source->Play();
    StartRoutine(Unlock(clip, sound, time));
}
Routine OneShots::Unlock(Ref<AudioClip> clip, Ref<SceneObject> sound, float time) {
    co_await Seconds(time);
    EffectDic[clip] = true;
    // The object outlives the lock by 5 seconds, so that the clip can finish. It may already be
    // gone after the wait, hence the check.
    if (sound) Destroy(sound, 5);
}

// ---- what is saved -------------------------------------------------------------------------------------------------------------

// A published format for graphs of objects, with just this graph: header, library, class, values, end.
std::string Packed(const SaveData& data, const std::string& className) {
    std::string out;
    auto Byte = [&](int v) { out += char(v); };
    auto Number = [&](int v) {
        // Lowest byte first: 1 is written as 1, 0, 0, 0 and -1 as four times 255.
        for (int shift = 0; shift < 32; shift += 8) Byte(uint32_t(v) >> shift & 255);
    };
    auto Text = [&](const std::string& v) {
        Byte(int(v.size()));
        out += v;
    };  // below 128 bytes the length takes one
    Byte(0);
    Number(1);
    Number(-1);
    Number(1);
    Number(0);  // root object 1, no header, version 1.0
    Byte(12);
    Number(2);
    Text("tessivoran");  // library 2
    Byte(5);
    Number(1);
    Text(className);
    Number(2);
    Text("PassLevelNum");
    Text("bLight");
    Byte(0);
    Byte(0);
    Byte(8);
    Byte(1);
    Number(2);  // two plain members, a whole number and a boolean; of library 2
    // The values must stay last and in this order, since Unpacked finds them by counting six bytes
    // back from the end.
    Number(data.PassLevelNum);
    Byte(data.bLight);
    Byte(11);
    return out;
}

std::optional<SaveData> Unpacked(const std::string& bytes) {
    if (bytes.size() < 6) return {};
    auto* values = reinterpret_cast<const uint8_t*>(bytes.data()) + bytes.size() - 6;
    const SaveData data{int(values[0] | values[1] << 8 | values[2] << 16 | uint32_t(values[3]) << 24), values[4] != 0};
    // The record is built again from the values read and must match byte for byte, under either
    // name. A tail of 3, 0, 0, 0, 1, 11 gives level 3 with the light on; a 2 in place of the 1
    // would be packed as 1 and rejected.
    for (auto* game : {"KemSavromel", "KemBelvastro"})
        if (bytes == Packed(data, std::string(game) + ".Script.Manager.DataManager.SaveData")) return data;
    return {};
}

static std::string SavePath() { return App::persistentPath() + "/SaveData"; }

void SaveFile::Awake() { RefreshData(); }

bool SaveFile::RefreshData() {
    std::ifstream file(SavePath(), std::ios::binary);
    std::string bytes(500, 0);  // more than a whole record
    file.read(bytes.data(), std::streamsize(bytes.size()));
    bytes.resize(size_t(file.gcount()));
    // A missing file gives no bytes and is treated like a damaged one: defaults go into GameData,
    // which Save then writes, and the result is false.
    auto saved = Unpacked(bytes);
    GameData = std::make_shared<SaveData>(saved.value_or(SaveData()));
    if (!saved) Save();
    return bool(saved);
}

void SaveFile::Save() {
    std::string manager = object ? type().name : "";
    // The last part of the type's name is replaced: "A.B.C" gives "A.B.SaveData". The result must
    // be one of the two names Unpacked knows, or the next read falls back to defaults.
    auto bytes = Packed(GameData ? *GameData : SaveData(), manager.substr(0, manager.rfind('.')) + ".SaveData");
    Guarded("saving", [&] { Dravo::GameUpdate::AssetsSync::SaveFile(SavePath(), bytes); });
}

// ---- helpers -------------------------------------------------------------------------------------------------------------------

Routine FunctionLibrary::WaitSecondToDo(Callback<void()> action, float seconds) {
    co_await Seconds(seconds);
    action.Try();
}
bool FunctionLibrary::IsPointerOverUi() { return IsPointerOverUI(); }

}
