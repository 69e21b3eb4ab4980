namespace Tesmira.Features;

/// <summary>
/// Tells whoever walks about in a live how to wave: once in each of the first few, until they have played a first emote. The lesson is only for the owner,
/// and only for one who has nothing else to do when the live begins.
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

    private const string TimesToldKey = "walker_emote_hint_times_told";
    private const int MaxTimesTold = 3;

    private int _toldIn;

    public async Task ShowAsync(CancellationToken cancellationToken)
    {
        var live = liveService.MediaId.Value;
        var timesTold = preference.GetInt(TimesToldKey);
        if (live == 0 || timesTold >= MaxTimesTold)
            return;
        await roomService.ShouldShowSplash.FirstAsync(static isShown => !isShown, cancellationToken);
        await App.Frame.Delay(SecondsToLookRound, cancellationToken);
        // Over the closet they would read it in vain.
        await App.Frame.Until(
            () => emotes.IsActive.Value && RootNavigator.GetRouter().Top == WindowType.Live && !Interruption.HasToWait,
            cancellationToken
        );
        if (_toldIn == live || !tutorial.IsListed(appDataHolder.PumloId) || App.Scene.Get<AvatarEmoteTutorialView>() is not null)
            return;
        _toldIn = live;
        preference.SetInt(TimesToldKey, timesTold + 1);
        deviceUtil.ShowToast(Localizer.GetString(Label.WorldEmoteHint), ToastStyle.pink);
    }
}
