namespace Tesmira.Desktop;

/// <summary>The profile of a comment's author. The live's owner also gets a button to moderate the comment.</summary>
internal sealed class ViewerProfile : PersonSheet
{
    /// <summary>The second click of a double click on somebody would close it again.</summary>
    private const double DoubleClickSeconds = 0.4;

    private string _pumloId = "";

    /// <summary>What the owner has tapped; null for those who only watch.</summary>
    private HostEvent? _comment;

    /// <summary>Guests and visitors open it with a tap on a friend's avatar, but can't moderate the live.</summary>
    public override void Install() =>
        On(
            "ViewerProfile",
            "Open",
            comment => OpenAsync(comment.Text("targetPumloId"), ClientRenderingViewerLaunchOption.MatchType(Host.LaunchOption) ? null : comment)
        );

    /// <summary>Shows who somebody is, to those who only watch.</summary>
    public Task IntroduceAsync(string pumloId) => OpenAsync(pumloId, null);

    protected override void AddRows(StreamerUser user, SceneObject nameRow, SceneObject countsRow)
    {
        // Elsewhere the way would lead out of the live in which the user is.
        if (!HostApp.IsViewOpen)
            AwaitLive(user.PumloId, user.Nickname);
        // The results of a live would be gone afterwards.
        if (!HostApp.IsViewOpen && !Host.Get<LiveResults>().IsShown)
            AddButton(AddRow(Text(Label.HomeRoom)), "RoomButton", Text(Label.CommonDialogButtonOpen), () => ShowRoomAsync(user.PumloId));
        if (_comment is not { } comment || Host.IsUser(user.PumloId))
            return;
        AddButton(
            AddRow(Text(Label.HostModeration)),
            "ModerateButton",
            Text(Label.CommonDialogButtonOpen),
            () =>
            {
                Hide();
                return Host.Get<CommentMenu>().OpenForOwnerAsync(comment.Number("mediaId"), user.PumloId, comment);
            }
        );
    }

    private Task ShowRoomAsync(string pumloId)
    {
        Hide();
        return Host.Get<ProfileSheet>().OpenAsync(pumloId);
    }

    private Task OpenAsync(string pumloId, HostEvent? comment)
    {
        _pumloId = pumloId;
        _comment = comment;
        return TryAsync(ShowAsync(pumloId));
    }

    private async Task ShowAsync(string pumloId)
    {
        await FetchBlockedAsync();
        var person = await Host.AwaitToOpenAsync(FetchAsync(pumloId));
        // Another person may have been chosen meanwhile.
        if (_pumloId != pumloId)
            return;
        Show(person);
        App.Ui.GuardFirstMoment(awaitsPause: false, DoubleClickSeconds);
    }
}
