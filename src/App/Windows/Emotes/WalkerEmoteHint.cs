namespace Tesmira.Features;

/// <summary>
/// Tells whoever walks about in a live how to wave: once, unless they have played an emote before. The lesson is only for the owner, and only for one who
/// has nothing else to do when the live begins.
/// </summary>
public sealed class WalkerEmoteHint(
    AvatarEmoteTutorial tutorial,
    AvatarEmoteService emotes,
    RoomService roomService,
    LiveService liveService,
    IDeviceUtil deviceUtil,
    AppDataHolder appDataHolder,
    Preference preference
)
{
    /// <summary>Longer than the lesson takes to come, which makes the hint needless.</summary>
    private const float SecondsToLookRound = 6;

    private const string ToldOnceKey = "walker_emote_hint_told_once";

    public async Task ShowAsync(CancellationToken cancellationToken)
    {
        if (liveService.MediaId.Value == 0 || preference.GetBool(ToldOnceKey))
            return;
        await roomService.ShouldShowSplash.FirstAsync(static isShown => !isShown, cancellationToken);
        await App.Frame.Delay(SecondsToLookRound, cancellationToken);
        // Over the closet they would read it in vain.
        await App.Frame.Until(
            () => emotes.IsActive.Value && RootNavigator.GetRouter().Top == WindowType.Live && !Interruption.HasToWait,
            cancellationToken
        );
        // They may have gone on to another place, and read it there.
        if (preference.GetBool(ToldOnceKey) || !tutorial.IsListed(appDataHolder.PumloId) || App.Scene.Get<AvatarEmoteTutorialView>() is not null)
            return;
        preference.SetBool(ToldOnceKey, true);
        deviceUtil.ShowToast(Localizer.GetString(Label.WorldEmoteHint), ToastStyle.pink);
    }
}
