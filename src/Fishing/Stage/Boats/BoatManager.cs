namespace Tesmira.Fishing;

/// <summary>Shows the owner's boat on every device. A boat's index is the id of its skin.</summary>
public sealed class BoatManager(PlayerManager playerManager, VodoAPIAdapter apiAdapter) : IDisposable
{
    private readonly ReactiveProperty<int> _boatIndex = new();
    private SynchronizedValue<List<BoatSkin>?> _boatSkins = null!;
    private IDisposable? _subscription;

    public ReadOnlyReactiveProperty<int> OnChangeBoatIndex => _boatIndex;
    public BoatObjects? BoatObjects { get; private set; }
    public SynchronizedValue<int> SynchronizedBoatIndex { get; private set; } = null!;
    public bool IsInitialized => _subscription is not null;

    public void Initialize()
    {
        SynchronizedBoatIndex = Synchronized.Retained<int>("BoatManager_BoatIndex");
        _boatSkins = Synchronized.Retained<List<BoatSkin>?>("BoatManager_BoatSkins");
        _subscription = SynchronizedBoatIndex.GetReactivePropertyOfHost().Where(_ => !playerManager.IsOwner).Subscribe(Show);
    }

    public void SetBoatByIndex(int index)
    {
        SynchronizedBoatIndex.SetValue(index);
        Show(index);
    }

    /// <summary>Shows the boat's model on this device, without changing the shared choice.</summary>
    public void EnableBoatByIndex(int index)
    {
        if (BoatObjects != null)
            BoatObjects.SetBoat(index);
    }

    public void SetBoatObject(BoatObjects boatObjects)
    {
        BoatObjects = boatObjects;
        EnableBoatByIndex(_boatIndex.Value);
    }

    public async Task PlayOnTheBoat()
    {
        if (BoatObjects == null)
            return;
        var animator = BoatObjects.BoatAnimator;
        animator.ResetTrigger("Boat_Int");
        await App.Frame.Next(animator.Lifetime);
        animator.Trigger("Boat_Int");
        // The animator only handles the trigger with its next pose, and its transition begins then.
        await App.Frame.Next(animator.Lifetime);
        await App.Frame.Until(() => !animator.InTransition(), animator.Lifetime);
    }

    public void PlayMarina()
    {
        if (BoatObjects != null)
            BoatObjects.BoatAnimator.Trigger("Marina");
    }

    public IReadOnlyList<SceneObject> GetAvatarLocators() => BoatObjects != null ? BoatObjects.AvatarLocators : [];

    public SceneObject? GetAvatarAura(int rodRarity, int userIndex) => BoatObjects != null ? BoatObjects.GetAvatarAura(rodRarity, userIndex) : null;

    public void ResetAura(int userIndex)
    {
        if (BoatObjects != null)
            BoatObjects.ResetAura(userIndex);
    }

    /// <summary>Publishes the player's boats, with those among the rewards that the server does not list yet. Null for a viewer.</summary>
    public async Task<List<BoatSkin>?> UpdateBoatSkinAsync(IEnumerable<RewardData?>? listSeasonPassReward, CancellationToken token)
    {
        if (playerManager.IsAudience)
            return null;
        var skins = (await apiAdapter.Quietly.GetBoatSkinList(token)).UserShipSkinList ?? [];
        foreach (var reward in listSeasonPassReward ?? [])
            if (reward?.ItemCategory == "SHIP_SKIN" && !skins.Exists(skin => skin.ShipSkinId == reward.ItemId))
                skins.Add(
                    new BoatSkin
                    {
                        ShipSkinId = (int)reward.ItemId,
                        ShipNameLangKey = reward.ItemNameLangKey,
                        ShipDescriptionLangKey = reward.ItemFlavorTextLangKey,
                    }
                );
        _boatSkins.SetValue(skins);
        return skins;
    }

    public void Dispose() => _subscription?.Dispose();

    private void Show(int index)
    {
        EnableBoatByIndex(index);
        _boatIndex.Value = index;
    }
}

/// <summary>Hands the scene's boats to the manager, and has the owner's device ask the server which one is theirs.</summary>
[Needs(typeof(BoatObjects))]
public sealed class BoatPresenter : Component
{
    [Inject]
    private readonly BoatManager _boatManager;

    [Inject]
    private readonly VodoAPIAdapter _apiAdapter;

    [Inject]
    private readonly PlayerManager _playerManager;

    protected override void OnStart()
    {
        _boatManager.SetBoatObject(Owner.Require<BoatObjects>());
        GetBoatData().Forget();
    }

    private async Task GetBoatData()
    {
        await App.Frame.Until(() => _boatManager.IsInitialized && _playerManager.GetMonitorPlayer() is not null, Lifetime);
        if (!_playerManager.IsOwner)
            return;
        var user = await _apiAdapter.Quietly.GetUserData(Lifetime);
        // The owner may have chosen a boat in the meantime, which must not be replaced.
        if (_boatManager.OnChangeBoatIndex.CurrentValue == 0)
            _boatManager.SetBoatByIndex(Math.Max(user.CurrentShipSkinId, 1));
    }
}
