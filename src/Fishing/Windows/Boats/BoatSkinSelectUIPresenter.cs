/*
 * Lets the owner step through the boats by button or swipe and equip the one in view, while
 * viewers follow through synchronized values. Step publishes the direction and the boat, then
 * turns the owner's own card; FollowOwner plays the same turn for viewers. The boat in view is
 * kept by the manager, and the equipped one by the boat manager, so looking through the boats
 * doesn't change the one in the game until it is decided on.
 */
namespace Tesmira.Fishing;

/// <summary>The owner looks through the boats and decides on one. Viewers see every step, one after another.</summary>
public sealed class BoatSkinSelectUIPresenter : ModalManagePresenterBase
{
    [Inject]
    private readonly SeasonPassManager _seasonPassManager;

    [Inject]
    private readonly BoatSkinSelectUIManager _manager;

    [Inject]
    private readonly VodoAPIAdapter _apiAdapter;

    [Inject]
    private readonly BoatManager _boatManager;

    [Authored]
    private readonly VodoSwipeHandler _swipeArea;

    private SynchronizedValue<Transition?> _transition = null!;
    private bool _isDeciding;

    public override string DisplayName => GameLocalizer.GetString("common_label_ship_selection");

    private BoatSkinSelectUIView View => (BoatSkinSelectUIView)ModalManageViewBase;
    /// <summary>
    /// Step and DecideBoatSkinAsync use SkinInView without a null check and depend on this
    /// condition. It also keeps the boat in view from changing while a decision is waiting for the
    /// server.
    /// </summary>
    private bool TakesInput => !_swipeArea.IsSpringingBack && !_isDeciding && _manager.SkinInView is not null;

    protected override async Task OnInitialize(ModalBindData modalBindData)
    {
        _transition = Synchronized.Retained<Transition?>("BoatSkinSelectUIPresenter_Transition");
        // The synchronized values have to exist before InitializeAsync writes to them and before
        // FollowOwner reads them.
        _manager.InitializeSynchronizedValue();
        await _manager.InitializeAsync(Lifetime);
        var isOwner = PlayerManager.IsOwner;
        // With a single boat there is nowhere to step to, so the arrows are hidden and swipes are
        // refused.
        var canStep = isOwner && _manager.Skins.Count > 1;
        View.NextBoat.Taps(canStep, () => TakesInput, throttle: 1).Subscribe(_ => Step(1, 0)).AddTo(this);
        View.PrevBoat.Taps(canStep, () => TakesInput, throttle: 1).Subscribe(_ => Step(-1, 0)).AddTo(this);
        View.Frame.DecideBoat.Taps(isOwner, () => TakesInput, throttle: 1).Subscribe(_ => DecideBoatSkinAsync().Forget()).AddTo(this);
        View.NextBoat.Owner.Active = canStep;
        View.PrevBoat.Owner.Active = canStep;
        View.Frame.DecideBoat.Owner.Active = isOwner;
        _swipeArea.TurnCards(() => canStep && TakesInput, Step);
        if (isOwner)
            ShowCard(_manager.SkinInView);
        else
            FollowOwner();
    }

    private void FollowOwner()
    {
        // The owner's list may come before or after this screen opens; either way it is shown until the first step.
        var steps = _transition.GetReactivePropertyOfHost().Skip(1).WhereNotNull().Where(_ => PlayerManager.IsAudience);
        _manager
            .SynchronizedUserEquipBoatSkinIndex.GetReactivePropertyOfHost()
            .TakeUntil(steps)
            .Subscribe(_ => ShowCard(_manager.SkinInView))
            .AddTo(this);
        // Awaiting the turn holds back the next step until the card has come to rest.
        steps.SubscribeAwait(async (step, _) => await Turn(step.Value.Item1, step.Value.Item2, 0)).AddTo(this);
    }

    private void Step(int direction, float x)
    {
        var skins = _manager.Skins;
        // The sum leaves the list at both ends: with three boats, 2 + 1 is 3 and 0 - 1 is -1. Wrap
        // has to bring it back into range.
        var skin = skins[VodoMathUtility.Wrap(skins.IndexOf(_manager.SkinInView!) + direction, skins.Count)];
        // Goes out before the index, because a viewer's first step ends the subscription that
        // would otherwise redraw the card on the index.
        _transition.SetValue(new(Tuple.Create(direction, skin)));
        _manager.SynchronizedUserEquipBoatSkinIndex.SetValue(skin.ShipSkinId);
        SoundManager.PlaySE(VodoSoundNames.SeButtonSelect03);
        Turn(direction, skin, x).Forget();
    }

    private Task Turn(int direction, BoatSkin skin, float x)
    {
        var turned = View.Frame.Owner.Require<SlidingCard>().Turn(direction, x);
        ShowCard(skin);
        return turned;
    }

    private void ShowCard(BoatSkin? skin)
    {
        // The equipped mark follows the boat in the game, not the synchronized index, which moves
        // with each step.
        if (skin is not null)
            View.Frame.UpdateFrame(skin, _manager.UserLevel, skin.ShipSkinId == _boatManager.OnChangeBoatIndex.CurrentValue, CheckFreeReward(skin));
    }

    /// <summary>
    /// A boat for which the season pass has no conditions counts as free.
    /// </summary>
    private bool CheckFreeReward(BoatSkin skin) =>
        _seasonPassManager
            .GetNecessaryConditionsToReceiveRewardByItemNameLangKey(APIResponseItemCategory.ShipSkin, skin.ShipNameLangKey)
            ?.IsFreeReward
        ?? true;

    /// <summary>The boat changes before the server has answered, and changes back unless it agrees.</summary>
    private async Task DecideBoatSkinAsync()
    {
        // Has to be read before SetBoatByIndex replaces it, as it is what a failure goes back to.
        var before = _boatManager.OnChangeBoatIndex.CurrentValue;
        var chosen = _manager.SkinInView!.ShipSkinId;
        var isEquipped = false;
        _isDeciding = true;
        SoundManager.PlaySE(VodoSoundNames.SeButtonSelect01);
        _boatManager.SetBoatByIndex(chosen);
        try
        {
            // Waits for the response even if the screen is closed, because the boat has to match the one that the server has.
            isEquipped = (await _apiAdapter.PostBoatSkinEquip(chosen, _boatManager.BoatObjects!.Lifetime)).Success;
        }
        finally
        {
            // This also runs when the request throws or is cancelled; isEquipped is then still
            // false, so the old boat returns, provided that the boat objects still exist.
            _isDeciding = false;
            if (isEquipped)
                SubjectOnClose.OnNext(default);
            else if (_boatManager.BoatObjects != null)
                _boatManager.SetBoatByIndex(before);
        }
    }

    /// <param name="Value">The direction, and the boat that is stepped to.</param>
    private sealed record Transition(Tuple<int, BoatSkin> Value);
}
