/*
 * Equips rods, colours them by player slot and ties a fishing line to each float. EquipRodManager
 * holds the rod models, which are looked up here by pumloId, while the lines are kept here.
 * Initialize loads the default rod before it equips anybody, and Equip can be called again for a
 * player whose avatar came late. For a player without a rod the lookups return null, and
 * animation, colour and line calls do nothing.
 */
namespace Tesmira.Fishing;

/// <summary>Gives each player a rod in their colour, and a line from its tip to their float.</summary>
public sealed class RodManager(
    VodoAPIAdapter apiAdapter,
    PlayerManager playerManager,
    EquipRodManager equipRodManager,
    BoatManager boatManager,
    VodoAvatarController avatars
) : IDisposable
{
    private const float MaxAvatarSeconds = 8;

    private readonly Dictionary<string, FishingLine> _fishingLines = [];

    public int EquippedRodId { get; private set; }

    /// <summary>Completes when the rods have loaded.</summary>
    public Task Loading { get; private set; } = Task.CompletedTask;

    /// <summary>Waits a few seconds for the rods and the avatars. Players whose avatar loads later get their rod then.</summary>
    public async Task Initialize(CancellationToken cancel)
    {
        Loading = equipRodManager.LoadRodObject(RodValues.DefaultRarity, RodValues.DefaultRodName, cancel);
        // With no players the avatar test is true at once, so only the rods are waited for.
        await App.Frame.Until(
            () => Loading.IsCompleted && playerManager.GetFishingPlayersPumloIds().TrueForAll(avatars.GetAnimatorExistence),
            MaxAvatarSeconds,
            cancel
        );
        playerManager.GetFishingPlayersPumloIds().ForEach(Equip);
    }

    public void Equip(string pumloId)
    {
        // A rod that exists is kept, so calling this again refreshes the colour without putting a
        // better rod back to rarity 1.
        if (!IsRodExists(pumloId))
            equipRodManager.SetupEquippedRod(pumloId, RodValues.DefaultRarity);
        SetRodColor(pumloId);
    }

    public EquipRodObjectEntity? GetEquippedRodModel(string pumloId) => equipRodManager.GetEquipModel(pumloId);

    public bool IsRodExists(string pumloId) => GetEquippedRodModel(pumloId) is not null;

    public SceneObject? GetRopTipObject(string pumloId) => GetEquippedRodModel(pumloId)?.TipObject;

    public void PlayRodAnimation(string pumloId, string animationName) =>
        GetEquippedRodModel(pumloId)?.RodObject.GetBelow<Animator>()?.Trigger(animationName);

    public void SetRodColor(string pumloId) =>
        GetEquippedRodModel(pumloId)?.RodObject.Get<RodMaterialChanger>()?.SetPlayerSlotNum(playerManager.GetPlayerSlotNum(pumloId));

    public void AttachFishingLineToBuoy(string pumloId, SceneObject buoy, bool isOwner)
    {
        // The player's float is preferred to the guest's. Without a float or a rod tip nothing
        // changes, and an earlier line stays registered.
        if ((buoy.Find("Fishing_Float_player") ?? buoy.Find("Fishing_Float_guest")) is not { } end || GetRopTipObject(pumloId) is not { } tip)
            return;
        var line = buoy.Require<FishingLine>();
        _fishingLines[pumloId] = line;
        line.Initialize(end, tip);
        line.SetFishingLineColor(isOwner);
    }

    /// <summary>
    /// An entry can outlive its line, so a line that is no longer alive counts as none.
    /// </summary>
    public FishingLine? GetFishingLine(string pumloId) => _fishingLines.GetValueOrDefault(pumloId) is { Alive: true } line ? line : null;

    public async Task<UserRodEquipResponse> ChangeRod(int rodSkinId)
    {
        var response = await apiAdapter.PostRodEquip(rodSkinId);
        // A refused change keeps the previous id.
        if (response.Success)
            EquippedRodId = rodSkinId;
        return response;
    }

    /// <summary>The best rods surround their player with an aura.</summary>
    public void ChangeEquipRod(string pumloId, int rodRarity)
    {
        equipRodManager.SetupEquippedRod(pumloId, rodRarity);
        var slot = playerManager.GetPlayerSlotNum(pumloId);
        // Auras belong to slots, so a player without one gets the rod but no aura.
        if (slot < 0)
            return;
        // The old aura goes first, because the new rarity may have none to take its place.
        boatManager.ResetAura(slot);
        boatManager.GetAvatarAura(rodRarity, slot)?.Active = true;
    }

    public void Dispose()
    {
        _fishingLines.Clear();
        equipRodManager.RemoveAll();
    }
}
