/*
 * Loads rod templates and keeps one rod per player, made from them and attached to the avatar. A
 * template must be loaded before SetupEquippedRod can use it.
 */
namespace Tesmira.Fishing;

public sealed record EquipRodObjectEntity(SceneObject RodObject, SceneObject TipObject, int RarityId);

/// <summary>The rods in the players' hands.</summary>
public sealed class EquipRodManager(VodoResourceManager resourceManager, VodoAvatarController avatars)
{
    /// <summary>
    /// Stored under the skinId of LoadRodObject but looked up by rarity, so callers must use the
    /// same numbers for both.
    /// </summary>
    private readonly Dictionary<int, ObjectTemplate> _templates = [];
    private readonly Dictionary<string, EquipRodObjectEntity> _equipRods = [];

    public async Task LoadRodObject(int skinId, string name, CancellationToken cancel)
    {
        if (await resourceManager.LoadWithRetries<ObjectTemplate>($"Prefabs/{name}.prefab", cancel) is { } template)
            _templates[skinId] = template;
    }

    /// <summary>Does nothing unless a rod of that rarity is loaded.</summary>
    public void SetupEquippedRod(string pumloId, int rarity)
    {
        if (!_templates.TryGetValue(rarity, out var template))
            return;
        // Only after the template is found, so a failed lookup leaves the old rod in place.
        GetEquipModel(pumloId)?.RodObject.Destroy();
        var rod = template.Create(resourceManager.ScreenParentObject);
        rod.Name = "equippedRod:" + pumloId;
        avatars.AttachRod(pumloId, rod);
        // A rod without the anchor serves as its own tip.
        _equipRods[pumloId] = new(rod, rod.Find(RodValues.RodAnchorTopName) ?? rod, rarity);
    }

    /// <summary>
    /// An entry can outlive its object; a destroyed rod counts as none.
    /// </summary>
    public EquipRodObjectEntity? GetEquipModel(string pumloId) => _equipRods.GetValueOrDefault(pumloId) is { RodObject.Alive: true } rod ? rod : null;

    public void SetEnableRodVisible(bool visible)
    {
        foreach (var id in _equipRods.Keys)
            GetEquipModel(id)?.RodObject.Active = visible;
    }

    public void RemoveAll()
    {
        foreach (var id in _equipRods.Keys)
            GetEquipModel(id)?.RodObject.Destroy();
        // The templates stay, so new rods need no loading.
        _equipRods.Clear();
    }
}
