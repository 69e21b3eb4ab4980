namespace Tesmira.Desktop;

/// <summary>The sheet below the avatar in somebody's profile. It opens their room in full screen, or somebody else's profile.</summary>
internal sealed class ProfileSheet : RowSheet
{
    private const float RowHeight = 56;

    /// <summary>More rows would cover the avatar. The others are reached by scrolling.</summary>
    private const int MaxVisibleRows = 4;

    [Authored]
    private readonly ScrollView _scrollList;

    /// <summary>Whose profile opens when the view has closed.</summary>
    private Person? _next;

    /// <summary>Disabled until the avatar has loaded: before that the view ignores it, and there'd be no way back without this sheet.</summary>
    private Button? _fullScreenButton;

    public override IEnumerable<FrontPageEntry> Entries =>
        [new("ProfileAvatar", "Icons/user_4_fill", Label.HostEntryProfile, 50, () => TryAsync(OpenAsync(Host.PumloId)).Forget())];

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
        On(
            "VantorView",
            "Close",
            async _ =>
            {
                Hide();
                var person = _next;
                _next = null;
                if (person is not null)
                    await TryAsync(OpenAsync(person.Id));
            }
        );
    }

    public override void Back() => Host.SendToView("VantorView", "RequestClose");

    private async Task OpenAsync(string pumloId)
    {
        var people = await Host.AwaitWithSpinnerAsync(Host.Servers.GetAsync<Person[]>("users", Lifetime));
        var shown = people.FirstOrDefault(person => person.Id == pumloId);
        Host.Launch("ProfileAvatar", new { PumloId = pumloId, ScreenName = Host.IsUser(pumloId) ? "MyProfile" : "Profile" });
        Open(Text(Label.HostEntryProfile));
        _scrollList.Owner.Require<LayoutItem>().PreferredHeight = Math.Min(people.Length, MaxVisibleRows) * RowHeight;
        _scrollList.Fraction = Vector2.UnitY;
        var row = AddRow(shown?.Name ?? "", faceUrl: shown?.IconUrl ?? "");
        AddButton(row, "FullScreenButton", Text(Label.HostProfileFullScreen), () => Leave(shown, "ProfileAvatarDetails", "SetFullScreen"));
        _fullScreenButton = row.Find("FullScreenButton")!.Require<Button>();
        _fullScreenButton.Interactable = false;
        foreach (var other in people.Where(person => person != shown))
            AddButton(
                AddRow(other.Name, faceUrl: other.IconUrl),
                $"Profile-{other.Name}",
                Text(Label.CommonDialogButtonOpen),
                () => Leave(other, "VantorView", "RequestClose")
            );
    }

    private Task Leave(Person? next, string name, string action)
    {
        _next = next;
        Hide();
        Host.SendToView(name, action);
        return Task.CompletedTask;
    }

    private sealed record Person(string Id, string Name, string IconUrl);
}
