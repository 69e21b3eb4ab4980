namespace Tesmira.Desktop;

/// <summary>A sheet that says who somebody is, where others can follow and block them.</summary>
internal abstract class PersonSheet : RowSheet
{
    /// <summary>Whom the user has blocked.</summary>
    private HashSet<string> _blocked = [];

    /// <summary>Whose live the sheet offers.</summary>
    private string _liveOwner = "";

    /// <summary>Says that they are live, and leads there. Null where the sheet doesn't offer that.</summary>
    private SceneObject? _liveRow;

    private CancellationTokenSource? _awaitingLive;

    protected IReadOnlyList<LiveOnAir> Lives { get; set; } = [];

    protected LiveOnAir? ShownLive => Lives.FirstOrDefault(live => live.Owner == _liveOwner);

    protected static Task<StreamerUserResponse> FetchAsync(string pumloId) => Host.Get<People>().FetchAsync(pumloId);

    /// <summary>Called before the sheet shows anybody.</summary>
    protected Task FetchBlockedAsync() => Host.AwaitWithSpinnerAsync(ReadBlockedAsync());

    /// <summary>The same without a spinner.</summary>
    protected async Task<HashSet<string>> ReadBlockedAsync()
    {
        var page = await CallAsync<BlockListPage>("v1/streamer/block/list", new { page = 1 });
        return _blocked = [.. page.Streamers.Select(static user => user.PumloId)];
    }

    protected bool IsBlocked(string pumloId) => _blocked.Contains(pumloId);

    protected void Show(StreamerUserResponse person)
    {
        var user = person.Streamer;
        var isOwn = Host.IsUser(user.PumloId);
        var isBlocked = IsBlocked(user.PumloId);
        Open(Text(Label.HostEntryProfile));
        var nameRow = AddRow(user.Nickname, faceUrl: user.IconUrl, template: "PersonRow");
        var ifEmpty = isOwn ? Label.HostOwnProfileEmpty : Label.HostProfileEmpty;
        nameRow.Find("Note")!.Require<TextGraphic>().Text = user.Description != "" ? user.Description : Text(ifEmpty);
        var countsRow = AddRow(Counts(user), template: isOwn || isBlocked ? "SheetRow" : "QuietRow");
        Host.Get<People>().Watch(user.PumloId).Subscribe(changed => SetLabel(countsRow, Counts(changed.Streamer))).AddTo(countsRow);
        if (!isBlocked)
            AddFollowButton(nameRow, person);
        if (!isOwn)
            AddButton(countsRow, "BlockButton", Text(isBlocked ? Label.HostUnblock : Label.ProfileBlock), ChangeBlockAsync);
        AddRows(user, nameRow, countsRow);

        async Task ChangeBlockAsync()
        {
            if (!isBlocked && !await ConfirmBlockAsync(user.Nickname))
                return;
            await SetBlockedAsync(user.PumloId, !isBlocked);
            // Neither follows the other any more.
            var changed = await FetchAsync(user.PumloId);
            // The sheet may show somebody else by now.
            if (IsShown && countsRow != null)
                Show(changed);
        }
    }

    /// <summary>Adds what only this sheet offers. The rows above have room for a button if this is the user's own profile.</summary>
    protected virtual void AddRows(StreamerUser user, SceneObject nameRow, SceneObject countsRow) { }

    protected void AddLiveRow(string pumloId, string name)
    {
        _liveOwner = pumloId;
        _liveRow = Host.IsUser(pumloId) || IsBlocked(pumloId) ? null : AddRow("");
        if (_liveRow == null)
            return;
        OfferLive(_liveRow, name);
        _liveRow.Active = ShownLive is not null;
    }

    /// <summary>The same for a sheet over the front page, which stays while they begin their next live.</summary>
    protected void AwaitLive(string pumloId, string name)
    {
        Lives = [];
        AddLiveRow(pumloId, name);
        HostLives.FollowAsync(ShowLives, CancellationTokenSourceHelper.Recreate(ref _awaitingLive)).Forget();
    }

    protected void ShowLives(IReadOnlyList<LiveOnAir> lives)
    {
        var wasLive = ShownLive is not null;
        Lives = lives;
        var isLive = ShownLive is not null;
        // In full screen there are no rows, and none should hold back the next key.
        if (IsShown && _liveRow != null && isLive != wasLive)
            ChangeRow(_liveRow, isLive);
    }

    protected void OfferLive(SceneObject row, string name)
    {
        SetLabel(row, Localizer.GetFormattedString(Label.LivePrepareTitleDefault, name));
        AddButton(row, "WatchButton", Text(Label.CommonDialogButtonOpen), WatchAsync);

        Task WatchAsync()
        {
            if (ShownLive is not { Id: var id })
                return Task.CompletedTask;
            Hide();
            Host.LeaveViewFor(() => HostLive.WatchAsync(id, Lifetime).Forget());
            return Task.CompletedTask;
        }
    }

    protected override void OnDisable() => CancellationTokenSourceHelper.SafeRelease(ref _awaitingLive);

    protected Task SetBlockedAsync(string pumloId, bool isBlocked)
    {
        return Host.AwaitWithSpinnerAsync(ChangeAsync());

        // Remembers it also if the user has gone elsewhere before the response.
        async Task<bool> ChangeAsync()
        {
            await Host.CallAsUserAsync(isBlocked ? "v1/streamer/block" : "v1/streamer/unblock", new { targetPumloId = pumloId }, Lifetime);
            return isBlocked ? _blocked.Add(pumloId) : _blocked.Remove(pumloId);
        }
    }

    /// <summary>A tap on the picture or the name opens the profile.</summary>
    protected SceneObject AddPerson(string pumloId, string name, string iconUrl, string note = "")
    {
        var row = AddRow(name, note, iconUrl);
        row.Find("Arrow")!.Active = true;
        var button = row.Find("WhoButton")!;
        button.Name = $"Profile-{name}";
        button.Active = true;
        button.Require<Button>().Clicked.Where(_ => IsShown).Subscribe(_ => Host.Get<ViewerProfile>().IntroduceAsync(pumloId).Forget()).AddTo(button);
        return row;
    }

    /// <summary>Users cannot follow themselves, so their own row gets no button.</summary>
    protected void AddFollowButton(SceneObject row, StreamerUserResponse person)
    {
        var pumloId = person.Streamer.PumloId;
        if (Host.IsUser(pumloId))
            return;
        var people = Host.Get<People>();
        var button = AddButton(row, "FollowButton", "", () => people.SetFollowingAsync(pumloId, !person.IsFollowing));
        people.Watch(pumloId).Prepend(person).Subscribe(Update).AddTo(row);

        void Update(StreamerUserResponse changed)
        {
            person = changed;
            SetLabel(button, Text(person.IsFollowing ? Label.ProfileFollowing : Label.ProfileFollow));
            // In a list, the button isn't lit.
            if (button.Find("Done") is { } done)
                done.Active = person.IsFollowing;
        }
    }

    private static string Counts(StreamerUser user) =>
        Localizer.GetLabelledValue(Label.SettingsFollowers, Number(user.FollowerCount))
        + "\n"
        + Localizer.GetLabelledValue(Label.SettingsLikes, Number(user.Likes));

    /// <summary>The question lies over this sheet, as the view may be closed, or hidden behind a page such as the results of a live.</summary>
    private async Task<bool> ConfirmBlockAsync(string name)
    {
        var view = MainInstaller.View;
        // A sheet with a canvas of its own lies behind the view's dialogs.
        var place = Owner.Get<Canvas>() == null ? Owner.Parent : null;
        var dialog = await view.Resolve<DialogFactory>().MakeDialogAsync<SubTextDialog.Factory, SubTextDialog>(Lifetime, place);
        // The view's next questions appear on its own canvas.
        view.Resolve<DialogCanvasHolder>().ClearCanvas();
        dialog.SetupButton(Text(Label.ProfileBlock), Text(Label.CommonCancel), ButtonHighlight.Right);
        var question = Localizer.GetFormattedString(Label.ProfileConfirmBlock, name);
        return await dialog.ShowDialogAsync(question, Text(Label.HostBlockNote), forbidClose: false, Lifetime);
    }
}
