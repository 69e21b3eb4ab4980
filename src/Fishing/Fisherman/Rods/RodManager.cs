/*
 * Connects rods, player colours and fishing lines by player id. `Initialize` loads the default rod
 * before it equips anyone, and a line can be attached only once its player has a rod with a tip.
 * The rods belong to `EquipRodManager` and are looked up there on each call, while this class
 * keeps only the lines. Lookups for a player without a rod give null or do nothing.
 */
namespace Tesmira.Fishing;

/// <summary>Gives each player a rod in their colour, and a line from its tip to their float.</summary>
public sealed class RodManager(PlayerManager playerManager, EquipRodManager equipRodManager) : IDisposable
{
    private const float MaxAvatarSeconds = 8;

    private readonly Dictionary<string, FishingLine> _fishingLines = [];

    /// <summary>Waits a while for the avatars; one that comes later takes its rod then.</summary>
    public async Task Initialize(CancellationToken cancel)
    {
        await equipRodManager.LoadRodObject(RodValues.DefaultRarity, RodValues.DefaultRodName, cancel);
        // With no players the condition holds at once. `VodoAvatarController` must already exist,
        // as its instance is used without a check.
        await Waits.Until(
            () => playerManager.GetFishingPlayersPumloIds().TrueForAll(VodoAvatarController.Instance!.GetAnimatorExistence),
            MaxAvatarSeconds,
            cancel
        );
        playerManager.GetFishingPlayersPumloIds().ForEach(Equip);
    }

    public void Equip(string pumloId)
    {
        // Calling this again keeps the existing rod and only sets its colour again.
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
        // Without a float or a rod tip nothing changes, and a line attached earlier stays
        // registered.
        if ((buoy.Find("Fishing_Float_player") ?? buoy.Find("Fishing_Float_guest")) is not { } end || GetRopTipObject(pumloId) is not { } tip)
            return;
        var line = buoy.Require<FishingLine>();
        _fishingLines[pumloId] = line;
        line.Initialize(end, tip);
        line.SetFishingLineColor(isOwner);
    }

    /// <summary>
    /// The line sits on the buoy and can be destroyed with it while its entry remains, so dead
    /// lines are given as null.
    /// </summary>
    public FishingLine? GetFishingLine(string pumloId) => _fishingLines.GetValueOrDefault(pumloId) is { Alive: true } line ? line : null;

    public void Dispose()
    {
        // The lines are only forgotten here; the rods are removed.
        _fishingLines.Clear();
        equipRodManager.RemoveAll();
    }
}
