namespace Tesmira.Features;

/// <summary>Opens the closet over a live.</summary>
public sealed class LiveClosetEntry(
    LiveClosetStatus liveClosetStatus,
    UserAvatarService userAvatarService,
    LoadingManager loadingManager,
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
            using var waiting = loadingManager.Hold();
            var response = await userAvatarService.FetchUserAvatarsAsync(cancellationToken);
            // The closet opens without what is new, and its next opening asks again.
            errorHandler.ThrowError(response);
            liveClosetStatus.NeedFetchUserAvatars = !response.Ok;
        }

        RootNavigator.GetRouter().Push(WindowType.Closet);
    }
}
