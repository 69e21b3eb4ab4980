namespace Tesmira.Features;

/// <summary>Opens the closet over a live.</summary>
public sealed class LiveClosetEntry(
    LiveGameSelection games,
    MultiGameService multiGameService,
    LiveClosetStatus liveClosetStatus,
    UserAvatarService userAvatarService,
    LoadingCover loadingCover,
    DialogFactory dialogFactory,
    ErrorHandler errorHandler,
    Preference preference
)
{
    private readonly AsyncLock _opening = new();

    public Task OpenAsync(CancellationToken cancellationToken) => _opening.TryRunAsync(AskAndOpenAsync, cancellationToken);

    private async Task AskAndOpenAsync(CancellationToken cancellationToken)
    {
        if (!preference.GetBool(PreferenceKey.IsDisplayedLiveClosetFirstNotice))
        {
            var notice = await dialogFactory.MakeNoticeWithCheckboxDialogAsync(cancellationToken);
            var message = Localizer.GetString(Label.LiveClosetFirstNotice);
            var checkbox = Localizer.GetString(Label.CommonDoNotShowAgain);
            preference.SetBool(
                PreferenceKey.IsDisplayedLiveClosetFirstNotice,
                await notice.ShowDialogAsync(message, checkbox, "", forbidClose: false, cancellationToken)
            );
            if (notice.IsLeft)
                return;
        }

        if (liveClosetStatus.NeedFetchUserAvatars)
        {
            // The cover blocks touches: otherwise the closet could open over something that the user has started meanwhile, such as a game.
            var response = await loadingCover.ShowWhileAsync(userAvatarService.FetchUserAvatarsAsync, cancellationToken);
            // After a failure the closet opens without the newest data, and fetches it the next time.
            liveClosetStatus.NeedFetchUserAvatars = !errorHandler.Accepts(response);
        }

        // The closet can open in a world, but not during a game, which would continue beneath it.
        await App.Frame.Until(() => !games.IsSelecting, cancellationToken);
        if (multiGameService.LiveGame is null || multiGameService.IsWorld)
            RootNavigator.GetRouter().Push(WindowType.Closet);
    }
}
