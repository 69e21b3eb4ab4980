namespace Tesmira.Desktop;

/// <summary>The sheet below or beside the avatar in a profile. It says who they are, and opens their room in full screen, or somebody else's profile.</summary>
internal sealed class ProfileSheet : PersonSheet
{
    /// <summary>After that a profile opens without saying who is live.</summary>
    private const float MaxSecondsForLives = 1;

    /// <summary>Disabled until the avatar has loaded: before that the view ignores it, and there'd be no way back without this sheet.</summary>
    private Button? _fullScreenButton;
    private bool _hasLoaded;

    /// <summary>Whose profile was opened last.</summary>
    private string _shownId = "";

    /// <summary>The profiles that led to the shown one, and how far their rows were scrolled.</summary>
    private readonly Stack<(string Id, Vector2 Offset)> _previous = [];

    /// <summary>Everybody who has an account here.</summary>
    private Person[] _people = [];

    /// <summary>Ends when the profile closes, also from full screen.</summary>
    private CancellationTokenSource? _showing;

    public override IEnumerable<FrontPageEntry> Entries =>
        [new("ProfileAvatar", "Icons/user_4_fill", Label.HostEntryProfile, 50, () => TryAsync(OpenAsync(Host.PumloId)).Forget())];

    /// <summary>More rows would cover the avatar, or in a wide window two thirds of its height.</summary>
    private static int MaxVisibleRows => LiveLayout.HasRoomBesideProfile(new(App.Screen.Width, App.Screen.Height)) ? 6 : 4;

    /// <summary>The avatar stands there: who taps it doesn't want to leave.</summary>
    protected override bool ClosesBeside => false;

    public override void Install()
    {
        On(
            "ProfileAvatarDetails",
            "Ready",
            _ =>
            {
                _hasLoaded = true;
                if (_fullScreenButton != null)
                    _fullScreenButton.Interactable = true;
            }
        );
        On(
            "VantorView",
            "Close",
            _ =>
            {
                CancellationTokenSourceHelper.SafeRelease(ref _showing);
                Hide();
            }
        );
    }

    /// <summary>Leads back to the profile from which this one was opened.</summary>
    public override void Back()
    {
        if (_previous.TryPop(out var previous))
            Host.OpenNext = () => TryAsync(OpenAsync(previous.Id, previous.Offset)).Forget();
        Host.SendToView("VantorView", "RequestClose");
    }

    /// <summary>The profiles of those whom the user has blocked open once they are unblocked.</summary>
    protected override void AddRows(StreamerUser user, SceneObject nameRow, SceneObject countsRow)
    {
        var isOwn = Host.IsUser(user.PumloId);
        if (isOwn)
            AddButton(nameRow, "EditProfileButton", Text(Label.SettingsEditProfile), EditAsync);
        AddLiveRow(user.PumloId, user.Nickname);
        var roomRow = isOwn ? countsRow : AddRow(Text(Label.HomeRoom));
        AddButton(roomRow, "FullScreenButton", Text(Label.HostProfileFullScreen), () => ShowAllAsync(user));
        _fullScreenButton = roomRow.Find("FullScreenButton")!.Require<Button>();
        _fullScreenButton.Interactable = _hasLoaded;
        foreach (var other in _people.Where(person => person.Id != user.PumloId))
        {
            var otherRow = AddRow(other.Name, faceUrl: other.IconUrl);
            var button = $"Profile-{other.Name}";
            AddButton(
                otherRow,
                button,
                Text(IsBlocked(other.Id) ? Label.HostUnblock : Label.CommonDialogButtonOpen),
                () => IsBlocked(other.Id) ? UnblockAsync(other.Id, otherRow.Find(button)!) : OpenOtherAsync(user.PumloId, other.Id)
            );
        }
        LimitHeight(MaxVisibleRows);
    }

    protected override void OnStart() => App.Frame.Watch(static () => MaxVisibleRows).Subscribe(LimitHeight).AddTo(this);

    protected override void OnDestroy() => CancellationTokenSourceHelper.SafeRelease(ref _showing);

    private Task EditAsync()
    {
        Host.LeaveViewFor(() =>
        {
            Host.Launch("Settings", new { IsEditing = true });
            // Whoever has edited their profile wants to see it.
            Host.OpenNext = () => TryAsync(OpenAsync(Host.PumloId)).Forget();
        });
        return Task.CompletedTask;
    }

    /// <summary>Opens somebody's profile. The front page follows when it closes.</summary>
    public async Task OpenAsync(string pumloId)
    {
        _people = await Host.AwaitWithSpinnerAsync(Host.Servers.GetAsync<Person[]>("users", Lifetime));
        await FetchBlockedAsync();
        _previous.Clear();
        await OpenAsync(pumloId, Vector2.Zero);
    }

    private async Task OpenAsync(string pumloId, Vector2 offset) => Open(await FetchWithLivesAsync(pumloId), offset);

    private Task<StreamerUserResponse> FetchWithLivesAsync(string pumloId)
    {
        // Whoever has left meanwhile doesn't want the profile any more.
        return Host.AwaitWithSpinnerAsync(FetchBothAsync());

        async Task<StreamerUserResponse> FetchBothAsync()
        {
            var lives = HostLives.FetchAsync(Lifetime);
            var person = await FetchAsync(pumloId);
            await Task.WhenAny(lives, App.Frame.Delay(MaxSecondsForLives, Lifetime));
            Lives = lives.IsCompletedSuccessfully ? await lives ?? [] : [];
            return person;
        }
    }

    /// <summary>Opens the last profile again, with this sheet: without it there'd be no way out.</summary>
    public void OpenAgain() => TryAsync(OpenAsync(_shownId, ScrollOffset)).Forget();

    private void Open(StreamerUserResponse shown, Vector2 offset)
    {
        var pumloId = shown.Streamer.PumloId;
        _shownId = pumloId;
        _hasLoaded = false;
        Host.Launch("ProfileAvatar", new { PumloId = pumloId, ScreenName = Host.IsUser(pumloId) ? "MyProfile" : "Profile" });
        Show(shown);
        ScrollOffset = offset;
        HostLives.FollowAsync(ShowLives, CancellationTokenSourceHelper.Recreate(ref _showing)).Forget();
    }

    private async Task UnblockAsync(string pumloId, SceneObject button)
    {
        await SetBlockedAsync(pumloId, isBlocked: false);
        SetLabel(button, Text(Label.CommonDialogButtonOpen));
    }

    private async Task ShowAllAsync(StreamerUser user)
    {
        await LeaveForAsync(user.PumloId, ScrollOffset, "ProfileAvatarDetails", "SetFullScreen");
        if (_showing is not null && !Host.IsUser(user.PumloId))
            ExplainStillView(user, _showing.Token);
    }

    /// <summary>
    /// A friend's avatar doesn't answer, and their room doesn't turn, which one would take for a fault. So a caption says what one sees. While the friend
    /// is live, a card leads there instead.
    /// </summary>
    private void ExplainStillView(StreamerUser user, CancellationToken showing)
    {
        var view = App.Assets.Load<ObjectTemplate>("Tesmira/Prefabs/Host/StillView")!.Create(Owner.Parent);
        showing.Register(() => view.Destroy());
        var caption = view.Find("Caption")!;
        SetLabel(caption, Localizer.GetFormattedString(Label.HostProfileAway, user.Nickname));
        var card = view.Find("LiveCard")!;
        OfferLive(card, user.Nickname);
        // It answers whoever tries to walk in.
        App.Input.Keys.Where(static key => !key.Repeated && Joystick.KeyDirection() != Vector2.Zero).Subscribe(_ => Nudge(caption)).AddTo(view);
        App.Frame.Watch(() => ShownLive is not null).Subscribe(ShowWayToLive).AddTo(view);

        void ShowWayToLive(bool isLive)
        {
            caption.Active = !isLive;
            card.Active = isLive;
            // Nobody should follow it by a tap on the room behind.
            if (isLive)
                App.Ui.GuardFirstMoment(awaitsPause: false, over: card);
        }
    }

    private static void Nudge(SceneObject caption)
    {
        caption.KillTweens();
        caption.LocalScale = Vector3.One;
        caption.ScaleTo(new Vector3(1.06f), 0.12f).Repeat(2, backAndForth: true);
    }

    private async Task OpenOtherAsync(string shownId, string otherId)
    {
        var offset = ScrollOffset;
        await LeaveForAsync(otherId, Vector2.Zero, "VantorView", "RequestClose");
        _previous.Push((shownId, offset));
    }

    private async Task LeaveForAsync(string nextId, Vector2 offset, string receiver, string action)
    {
        var next = await FetchWithLivesAsync(nextId);
        Host.OpenNext = () => Open(next, offset);
        Hide();
        Host.SendToView(receiver, action);
    }

    private sealed record Person(string Id, string Name, string IconUrl);
}
