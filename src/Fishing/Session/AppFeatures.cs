namespace Tesmira.Fishing;

/// <summary>Pauses the app's features that would disturb the game, and resumes them at its end.</summary>
public sealed class AppFeatures(
    GiftManagerService giftManagerService,
    AvatarEmoteService avatarEmoteService,
    CollabHelperService collabHelperService,
    MultiGameAvatarService avatarService,
    MainCameraService mainCameraService,
    AvatarGesture avatarGesture,
    LiveService liveService,
    AppDataHolder appDataHolder,
    IDeviceUtil deviceUtil
)
{
    /// <summary>What people wear goes, too. Its wearer and its giver read that it comes back.</summary>
    public void PauseGifts(CancellationToken game)
    {
        if (giftManagerService.GiftManager.OrNull() is not { } gifts)
            return;
        var worn = gifts.FindWornGifts(appDataHolder.PumloId).Select(NameOf).Distinct().ToList();
        if (worn.Count > 0)
            deviceUtil.ShowToast(Localizer.GetFormattedString(Label.GiftAfterTrip, string.Join(", ", worn)), ToastStyle.pink);
        gifts.Initialized.Subscribe(_ => gifts.SetPauseState(true)).RegisterTo(game);
    }

    /// <summary>Whoever has given it also reads who wears it, or it would seem to be theirs.</summary>
    private string NameOf(GiftController gift)
    {
        var name = gift.Status.Gift.Name.Ja;
        var wearer = gift.WearerPumloId;
        if (wearer == appDataHolder.PumloId)
            return name;
        var nickname =
            liveService.OnAirMedia?.OwnerStreamer is { } owner && owner.PumloId == wearer
                ? owner.Nickname
                : liveService.CollabUsers.FirstOrDefault(guest => guest.PumloId == wearer)?.Nickname;
        return string.IsNullOrEmpty(nickname) ? name : $"{name} ({nickname})";
    }

    public void PauseAvatars()
    {
        collabHelperService.IsActive.Value = false;
        avatarEmoteService.IsActive.Value = false;
    }

    /// <summary>
    /// A tap beside the game's buttons and cards would hide the live's interface and leave the game's. A double tap still is a like.
    /// </summary>
    public void KeepInterfaceVisible(CancellationToken game)
    {
        avatarGesture.ShouldUiHidden.Value = false;
        avatarGesture.ScreenTapEvent.Subscribe(_ => avatarGesture.RequestToggleCancel.OnNext(default)).RegisterTo(game);
    }

    /// <summary>On the water taps cast and pull, also those that come a moment too late for that. They do nothing else.</summary>
    public void KeepTapsForFishing(CancellationToken trip) =>
        avatarGesture.RawScreenTapEvent.Subscribe(_ => avatarGesture.RequestToggleCancel.OnNext(default)).RegisterTo(trip);

    /// <summary>The owner is asked about viewers who want to join only after the battle, so those are told that they have to wait.</summary>
    public void AnnounceBattleToApplicants(CancellationToken battle) =>
        liveService
            .CollabGuestState.Where(static state => state == CollabGuestState.Apply)
            .Subscribe(_ => deviceUtil.ShowToast(GameLocalizer.GetString("battle_message_join_later"), ToastStyle.pink))
            .RegisterTo(battle);

    public void SetMainCamera(Camera camera) => mainCameraService.SetMainCamera(camera);

    public void Restore()
    {
        mainCameraService.Reset();
        collabHelperService.IsActive.Value = true;
        avatarEmoteService.IsActive.Value = true;
        avatarService.Clear();
        avatarService.ShouldDisableTracker.Value = false;
        if (giftManagerService.GiftManager != null)
            giftManagerService.GiftManager.SetPauseState(false);
    }
}
