namespace Tesmira.Desktop;

/// <summary>The profile of a comment's author. The live's owner also gets buttons to block them and to moderate the comment.</summary>
internal sealed class ViewerProfile : PersonSheet
{
    private HostEvent? _latestEvent;

    public override void Install() => On("ViewerProfile", "Open", OpenAsync);

    /// <summary>Shows who somebody is, to those who only watch.</summary>
    public Task IntroduceAsync(string pumloId) => TryAsync(FetchAndShowAsync(pumloId));

    private async Task FetchAndShowAsync(string pumloId) => Show(await FetchAsync(pumloId));

    private Task OpenAsync(HostEvent viewEvent)
    {
        _latestEvent = viewEvent;
        return TryAsync(ShowAsync(viewEvent));
    }

    /// <summary>The question belongs to the view, which lies below this sheet. Whoever says no finds the sheet again.</summary>
    private async Task<bool> ConfirmBlockAsync(string name)
    {
        PutAside();
        var question = Localizer.GetFormattedString(Label.ProfileConfirmBlock, name);
        var dialogs = MainInstaller.View.Resolve<DialogFactory>();
        if (await dialogs.ConfirmAsync(question, Text(Label.HostBlockNote), Label.ProfileBlock, Label.CommonCancel, Lifetime, ButtonHighlight.Right))
            return true;
        if (QuitQuestion.MediaId != 0)
            Show();
        return false;
    }

    private async Task ShowAsync(HostEvent viewEvent)
    {
        var pumloId = viewEvent.Text("targetPumloId");
        var person = await FetchAsync(pumloId);
        var blocked = (await Host.AwaitWithSpinnerAsync(CallAsync<BlockListPage>("v1/streamer/block/list", new { page = 1 }))).Streamers;
        // Another person may have been chosen meanwhile.
        if (_latestEvent != viewEvent)
            return;
        var isBlocked = blocked.Any(other => other.PumloId == pumloId);
        var (_, countsRow) = Show(person, isBlocked);
        if (Host.IsUser(pumloId))
            return;

        AddButton(
            countsRow,
            "BlockButton",
            Text(isBlocked ? Label.HostUnblock : Label.ProfileBlock),
            async () =>
            {
                if (!isBlocked && !await ConfirmBlockAsync(person.Streamer.Nickname))
                    return;
                await Host.CallAsUserAsync(isBlocked ? "v1/streamer/unblock" : "v1/streamer/block", new { targetPumloId = pumloId }, Lifetime);
                if (QuitQuestion.MediaId != 0)
                    await ShowAsync(viewEvent);
            }
        );
        AddButton(
            AddRow(Text(Label.HostModeration)),
            "ModerateButton",
            Text(Label.CommonDialogButtonOpen),
            () =>
            {
                Hide();
                return Host.Get<CommentMenu>().OpenForOwnerAsync(viewEvent.Number("mediaId"), pumloId, viewEvent);
            }
        );
    }
}
