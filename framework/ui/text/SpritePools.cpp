#include "framework/ui/text/SpritePools.h"

using namespace engine;

DESCRIBE(Dravo::UI::SpriteAssets, DataAsset) {
    FIELDS(m_SpriteList)
    STATE(m_SpriteMaps)
    METHODS(AddSpriteList, GetSpriteCount, GetSpriteByIndex, GetSpriteByName)
}
DESCRIBE(Dravo::UI::PrefabAssets, DataAsset) {
    FIELDS(m_PrefabList)
    STATE(m_PrefabMaps)
    METHODS(AddPrefabList, GetPrefabCount, GetPrefabByIndex, GetPrefabByName)
}
DESCRIBE(Dravo::UI::SpritePools, Component) {
    FIELDS(m_SpriteList)
    METHODS(GetByIndex, GetByName)
}
DESCRIBE(Dravo::UI::SpriteChange, Component) {
    FIELDS(spriteList, offset)
    STATE(m_Image, m_SpriteListLength, m_Current)
    METHODS(Change)
}
DESCRIBE(Dravo::UI::SpriteSwitcher, Component) {
    FIELDS(SpriteList, UseIndex)
    METHODS(Switch, SwitchSpriteRenderer, SwitchSpriteByName)
}

namespace Dravo::UI {

template<class T> static Ref<T> Named(const std::map<std::string, Ref<T>>& map, const std::string& name) {
    auto i = map.find(name);
    return i == map.end() ? Ref<T>() : i->second;
}

// ---- sprites -------------------------------------------------------------------------------------------------------------------

void SpriteAssets::OnLoad() {
    REPLACEABLE(OnLoad);
    std::set<std::string_view> names;
    std::erase_if(m_SpriteList, [&](auto& s) { return !s || !names.insert(s->name()).second; });  // the first of each stays
    m_SpriteMaps.clear();
    for (auto& s : m_SpriteList) {
        if (!s) LogError(Format("[{}]SpriteAsset中有Sprite为空！", name()));
        else if (!m_SpriteMaps.emplace(s->name(), s).second)
            LogError(Format("[{}]SpriteAsset中已存在名叫[{}]的Sprite！", name(), s->name()));
    }
}
void SpriteAssets::AddSpriteList(const List<Ref<Sprite>>& spriteList) {
    REPLACEABLE(AddSpriteList, spriteList);
    m_SpriteList.AddRange(spriteList);
}
int SpriteAssets::GetSpriteCount() {
    REPLACEABLE(GetSpriteCount);
    return m_SpriteList.count();
}
Ref<Sprite> SpriteAssets::GetSpriteByIndex(int index) {
    REPLACEABLE(GetSpriteByIndex, index);
    return m_SpriteList[index];
}
Ref<Sprite> SpriteAssets::GetSpriteByName(const std::string& name) {
    REPLACEABLE(GetSpriteByName, name);
    return Named(m_SpriteMaps, name);
}

// ---- templates -----------------------------------------------------------------------------------------------------------------

void PrefabAssets::OnLoad() {
    REPLACEABLE(OnLoad);
    m_PrefabMaps.clear();
    for (auto& t : m_PrefabList) {
        if (!t) LogError(Format("[{}]PrefabAssets中有Prefab为空！", name()));
        else if (!m_PrefabMaps.emplace(t->name(), t).second)
            LogError(Format("[{}]PrefabAssets中已存在名叫[{}]的Prefab！", name(), t->name()));
    }
}
void PrefabAssets::AddPrefabList(const List<Ref<Template>>& prefabList) {
    REPLACEABLE(AddPrefabList, prefabList);
    m_PrefabList.AddRange(prefabList);
}
int PrefabAssets::GetPrefabCount() {
    REPLACEABLE(GetPrefabCount);
    return m_PrefabList.count();
}
Ref<Template> PrefabAssets::GetPrefabByIndex(int index) {
    REPLACEABLE(GetPrefabByIndex, index);
    return m_PrefabList[index];
}
Ref<Template> PrefabAssets::GetPrefabByName(const std::string& name) {
    REPLACEABLE(GetPrefabByName, name);
    return Named(m_PrefabMaps, name);
}

// ---- on objects ----------------------------------------------------------------------------------------------------------------

Ref<Sprite> SpritePools::GetByIndex(int index) {
    REPLACEABLE(GetByIndex, index);
    return index >= 0 && index < m_SpriteList.count() ? m_SpriteList[index] : Ref<Sprite>();
}
static Ref<Sprite> First(const List<Ref<Sprite>>& list, const std::string& name) {
    for (auto& s : list)
        if (s && s->name() == name) return s;
    return {};
}
Ref<Sprite> SpritePools::GetByName(const std::string& name) {
    REPLACEABLE(GetByName, name);
    return First(m_SpriteList, name);
}

void SpriteChange::Start() {
    REPLACEABLE(Start);
    m_SpriteListLength = spriteList.count();
    m_Image = GetComponent<Image>();
    Show();
}
void SpriteChange::Change(int i) {
    REPLACEABLE(Change, i);
    m_Current += i;
    Show();
}
void SpriteChange::Show() {
    int n = spriteList.count();
    if (n && m_Image) m_Image->sprite(spriteList[((m_Current + offset) % n + n) % n]);  // also when stepping back from the first
}

void SpriteSwitcher::Awake() {
    REPLACEABLE(Awake);
    Switch(UseIndex);
}
void SpriteSwitcher::Switch(int nIndex) {
    REPLACEABLE(Switch, nIndex);
    if (nIndex < 0 || nIndex >= SpriteList.count()) return;
    UseIndex = nIndex;
    if (auto image = GetComponent<Image>()) image->sprite(SpriteList[nIndex]);
}
void SpriteSwitcher::SwitchSpriteRenderer(int nIndex) {
    REPLACEABLE(SwitchSpriteRenderer, nIndex);
    if (nIndex < 0 || nIndex >= SpriteList.count()) return;
    UseIndex = nIndex;
    if (auto renderer = GetComponent<SpriteRenderer>()) renderer->sprite = SpriteList[nIndex];
}
void SpriteSwitcher::SwitchSpriteByName(const std::string& name) {
    REPLACEABLE(SwitchSpriteByName, name);
    auto sprite = First(SpriteList, name);
    auto image = GetComponent<Image>();
    if (sprite && image) image->sprite(sprite);
}

}
