namespace Tesmira.Fishing;

/// <summary>The owner's boats, and which of them the selection shows.</summary>
public sealed class BoatSkinSelectUIManager(VodoAPIAdapter apiAdapter, PlayerManager playerManager)
{
    /// <summary>By id, in the server's order, after a placeholder under 0.</summary>
    public SynchronizedValue<Dictionary<int, BoatSkin>?> SynchronizedBoatSkinDictionary { get; private set; } = null!;

    /// <summary>The equipped boat when the screen opens, then the one in view.</summary>
    public SynchronizedValue<int> SynchronizedUserEquipBoatSkinIndex { get; private set; } = null!;
    public int UserLevel { get; private set; } = 1;
    public List<BoatSkin> Skins => [.. SynchronizedBoatSkinDictionary.GetReactivePropertyOfHost().CurrentValue?.Values.Skip(1) ?? []];

    /// <summary>The first one when the server does not list the equipped boat; null without any.</summary>
    public BoatSkin? SkinInView
    {
        get
        {
            var skins = Skins;
            var inView = SynchronizedUserEquipBoatSkinIndex.GetReactivePropertyOfHost().CurrentValue;
            return skins.Find(skin => skin.ShipSkinId == inView) ?? skins.FirstOrDefault();
        }
    }

    public void InitializeSynchronizedValue()
    {
        SynchronizedBoatSkinDictionary = Synchronized.Retained<Dictionary<int, BoatSkin>?>("BoatSkinSelectUIManager_BoatSkinDictionary");
        SynchronizedUserEquipBoatSkinIndex = Synchronized.Retained<int>("BoatSkinSelectUIManager_UserEquipBoatSkin");
    }

    public async Task InitializeAsync(CancellationToken token)
    {
        if (!playerManager.IsOwner)
        {
            UserLevel = Math.Max(playerManager.GetUserLevelById(playerManager.GetHostVodoPumloId()).CurrentValue, 1);
            return;
        }
        var skins = new Dictionary<int, BoatSkin>
        {
            [0] = new() { ShipNameLangKey = "", ShipDescriptionLangKey = "" },
        };
        foreach (var skin in (await apiAdapter.GetBoatSkinList(token)).UserShipSkinList ?? [])
            skins[skin.ShipSkinId] = skin;
        SynchronizedBoatSkinDictionary.SetValue(skins);
        var user = await apiAdapter.GetUserData(token);
        UserLevel = Math.Max(user.LevelInfo?.Level ?? 1, 1);
        SynchronizedUserEquipBoatSkinIndex.SetValue(Math.Max(user.CurrentShipSkinId, 1));
    }
}
