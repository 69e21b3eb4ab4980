namespace Tesmira.Desktop;

/// <summary>The sheet below the avatar in somebody's profile. It says who they are, and opens their room in full screen, or somebody else's profile.</summary>
internal sealed class ProfileSheet : PersonSheet
{
    private const float RowHeight = 56;

    /// <summary>More rows would cover the avatar. The others are reached by scrolling.</summary>
    private const int MaxVisibleRows = 4;

    [Authored]
    private readonly ScrollView _scrollList;

    /// <summary>Disabled until the avatar has loaded: before that the view ignores it, and there'd be no way back without this sheet.</summary>
    private Button? _fullScreenButton;

    public override IEnumerable<FrontPageEntry> Entries =>
        [new("ProfileAvatar", "Icons/user_4_fill", Label.HostEntryProfile, 50, () => TryAsync(OpenAsync()).Forget())];

    /// <summary>The avatar stands there: who taps it doesn't want to leave.</summary>
    protected override bool ClosesBeside => false;

    public override void Install()
    {
        On(
            "ProfileAvatarDetails",
            "Ready",
            _ =>
            {
                if (_fullScreenButton != null)
                    _fullScreenButton.Interactable = true;
            }
        );
        On("VantorView", "Close", _ => Hide());
    }

    public override void Back() => Host.SendToView("VantorView", "RequestClose");

    private async Task OpenAsync()
    {
        var people = await Host.AwaitWithSpinnerAsync(Host.Servers.GetAsync<Person[]>("users", Lifetime));
        var blocked = await Host.AwaitWithSpinnerAsync(CallAsync<BlockListPage>("v1/streamer/block/list", new { page = 1 }));
        Open(await FetchAsync(Host.PumloId), people, [.. blocked.Streamers.Select(static user => user.PumloId)]);
    }

    /// <param name="blocked">Whom the user has blocked. Their profiles open once they are unblocked.</param>
    private void Open(StreamerUserResponse shown, Person[] people, HashSet<string> blocked)
    {
        var pumloId = shown.Streamer.PumloId;
        Host.Launch("ProfileAvatar", new { PumloId = pumloId, ScreenName = Host.IsUser(pumloId) ? "MyProfile" : "Profile" });
        var (nameRow, row) = Show(shown);
        if (Host.IsUser(pumloId))
            AddButton(nameRow, "EditProfileButton", Text(Label.SettingsEditProfile), EditAsync);
        // Description and numbers stand above the others, and are about as high as a row each.
        _scrollList.Owner.Require<LayoutItem>().PreferredHeight = Math.Min(people.Length + 2, MaxVisibleRows) * RowHeight;
        _scrollList.Fraction = Vector2.UnitY;
        AddButton(row, "FullScreenButton", Text(Label.HostProfileFullScreen), ShowAll);
        _fullScreenButton = row.Find("FullScreenButton")!.Require<Button>();
        _fullScreenButton.Interactable = false;
        foreach (var other in people.Where(person => person.Id != pumloId))
        {
            var otherRow = AddRow(other.Name, faceUrl: other.IconUrl);
            var button = $"Profile-{other.Name}";
            AddButton(
                otherRow,
                button,
                Text(blocked.Contains(other.Id) ? Label.HostUnblock : Label.CommonDialogButtonOpen),
                () => blocked.Contains(other.Id) ? UnblockAsync(other.Id, otherRow.Find(button)!) : Leave(other.Id, "VantorView", "RequestClose")
            );
        }

        Task EditAsync()
        {
            Host.LeaveViewFor(static () => Host.Launch("Settings"));
            return Task.CompletedTask;
        }

        async Task UnblockAsync(string otherId, SceneObject button)
        {
            await Host.CallAsUserAsync("v1/streamer/unblock", new { targetPumloId = otherId }, Lifetime);
            blocked.Remove(otherId);
            SetLabel(button, Text(Label.CommonDialogButtonOpen));
        }

        async Task ShowAll()
        {
            // Their avatar neither moves nor answers, which one would take for a fault.
            if (!Host.IsUser(pumloId))
            {
                var lives = await Host.Servers.GetAsync<LiveOnAir[]>("lives", Lifetime);
                var isLive = lives.Any(live => live.Owner == pumloId);
                Host.ShowToast(Localizer.GetFormattedString(isLive ? Label.LivePrepareTitleDefault : Label.HostProfileAway, shown.Streamer.Nickname));
            }
            await Leave(pumloId, "ProfileAvatarDetails", "SetFullScreen");
        }

        async Task Leave(string nextId, string receiver, string action)
        {
            var next = await FetchAsync(nextId);
            Host.GoAfterView(() => Open(next, people, blocked));
            Hide();
            Host.SendToView(receiver, action);
        }
    }

    private sealed record Person(string Id, string Name, string IconUrl);
}
