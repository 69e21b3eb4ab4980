namespace Tesmira.Features;

/// <summary>Opens the closet over a live.</summary>
public sealed class LiveClosetEntry(
    LiveClosetStatus liveClosetStatus,
    UserAvatarService userAvatarService,
    LoadingManager loadingManager,
    DialogFactory dialogFactory,
    IPreference preference
)
{
    public async Task OpenAsync(CancellationToken cancellationToken)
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
            await userAvatarService.FetchUserAvatarsAsync(cancellationToken);
        }

        liveClosetStatus.NeedFetchUserAvatars = false;
        RootNavigator.GetRouter().Push(WindowType.Closet);
    }
}
