namespace Tesmira.Desktop;

/// <summary>The sheet below the avatar in somebody's profile. It opens their room in full screen, or somebody else's profile.</summary>
internal sealed class ProfileSheet : RowSheet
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

    private async Task OpenAsync() => Open(Host.PumloId, await Host.AwaitWithSpinnerAsync(Host.Servers.GetAsync<Person[]>("users", Lifetime)));

    private void Open(string pumloId, Person[] people)
    {
        var shown = people.FirstOrDefault(person => person.Id == pumloId);
        Host.Launch("ProfileAvatar", new { PumloId = pumloId, ScreenName = Host.IsUser(pumloId) ? "MyProfile" : "Profile" });
        Open(Text(Label.HostEntryProfile));
        _scrollList.Owner.Require<LayoutItem>().PreferredHeight = Math.Min(people.Length, MaxVisibleRows) * RowHeight;
        _scrollList.Fraction = Vector2.UnitY;
        var row = AddRow(shown?.Name ?? "", faceUrl: shown?.IconUrl ?? "");
        AddButton(row, "FullScreenButton", Text(Label.HostProfileFullScreen), ShowAll);
        _fullScreenButton = row.Find("FullScreenButton")!.Require<Button>();
        _fullScreenButton.Interactable = false;
        foreach (var other in people.Where(person => person != shown))
            AddButton(
                AddRow(other.Name, faceUrl: other.IconUrl),
                $"Profile-{other.Name}",
                Text(Label.CommonDialogButtonOpen),
                () => Leave(other.Id, "VantorView", "RequestClose")
            );

        async Task ShowAll()
        {
            // Their avatar neither moves nor answers, which one would take for a fault.
            if (!Host.IsUser(pumloId))
            {
                var lives = await Host.Servers.GetAsync<LiveOnAir[]>("lives", Lifetime);
                var isLive = lives.Any(live => live.Owner == pumloId);
                Host.ShowToast(Localizer.GetFormattedString(isLive ? Label.LivePrepareTitleDefault : Label.HostProfileAway, shown?.Name ?? ""));
            }
            await Leave(pumloId, "ProfileAvatarDetails", "SetFullScreen");
        }

        Task Leave(string nextId, string name, string action)
        {
            Host.GoAfterView(() => Open(nextId, people));
            Hide();
            Host.SendToView(name, action);
            return Task.CompletedTask;
        }
    }

    private sealed record Person(string Id, string Name, string IconUrl);
}
