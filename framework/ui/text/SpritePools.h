#pragma once
#include "engine/core/asset.h"
#include "engine/ui/graphic.h"

// Lists of sprites and templates that UI objects carry, and what switches a picture between the sprites of one.
namespace Dravo::UI {
using namespace engine;

class SpriteAssets : public DataAsset {
public:
    List<Ref<Sprite>> m_SpriteList;
    std::map<std::string, Ref<Sprite>> m_SpriteMaps;  // by name, as the list was when it was loaded

    void AddSpriteList(const List<Ref<Sprite>>& spriteList);
    int GetSpriteCount();
    Ref<Sprite> GetSpriteByIndex(int index);
    Ref<Sprite> GetSpriteByName(const std::string& name);
    void OnLoad() override;
};

class PrefabAssets : public DataAsset {
public:
    List<Ref<Template>> m_PrefabList;
    std::map<std::string, Ref<Template>> m_PrefabMaps;

    void AddPrefabList(const List<Ref<Template>>& prefabList);
    int GetPrefabCount();
    Ref<Template> GetPrefabByIndex(int index);
    Ref<Template> GetPrefabByName(const std::string& name);
    void OnLoad() override;
};

class SpritePools : public Component {
public:
    List<Ref<Sprite>> m_SpriteList;
    Ref<Sprite> GetByIndex(int index);  // none when there is no such place or name
    Ref<Sprite> GetByName(const std::string& name);
};

// Steps through its sprites, round and round.
class SpriteChange : public Component {
public:
    List<Ref<Sprite>> spriteList;
    int offset = 0;
    Ref<Image> m_Image;
    int m_SpriteListLength = 0, m_Current = 0;

    void Change(int i);
    void Start() override;

private:
    void Show();
};

class SpriteSwitcher : public Component {
public:
    List<Ref<Sprite>> SpriteList;
    int UseIndex = -1;

    void Switch(int nIndex);
    void SwitchSpriteRenderer(int nIndex);
    void SwitchSpriteByName(const std::string& name);
    void Awake() override;
};

}
