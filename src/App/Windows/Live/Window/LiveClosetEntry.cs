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
    private readonly Turn _opening = new();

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
        }

        if (liveClosetStatus.NeedFetchUserAvatars)
        {
            // Takes touches, or the closet would open over whatever its owner has begun meanwhile, as a game.
            var response = await loadingCover.ShowWhileAsync(userAvatarService.FetchUserAvatarsAsync, cancellationToken);
            // The closet opens without what is new, and its next opening asks again.
            errorHandler.ThrowError(response);
            liveClosetStatus.NeedFetchUserAvatars = !response.Ok;
        }

        // One can dress in a world, but a game would run on beneath the closet.
        await App.Frame.Until(() => !games.IsSelecting, cancellationToken);
        if (multiGameService.LiveGame is null || multiGameService.IsWorld)
            RootNavigator.GetRouter().Push(WindowType.Closet);
    }
}
