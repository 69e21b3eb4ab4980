using System.Net.Http;

namespace Tesmira.Desktop;

/// <summary>Somebody whom the user can talk with.</summary>
internal sealed record TalkFriend(string PumloId, string Nickname, string IconUrl);

/// <summary>A talk that the user can join.</summary>
/// <param name="Call">Changes when somebody calls from the talk, so that it rings again.</param>
/// <param name="IsForUser">Whether that call is for the user, who hasn't declined it.</param>
/// <param name="IsRinging">Whether it has only just begun.</param>
internal sealed record OpenTalk(string VosselId, int Call, bool IsForUser, bool IsRinging, TalkFriend[] Members)
{
    public string Names => string.Join(", ", Members.Select(static member => member.Nickname));
    public string IconUrl => Members[0].IconUrl;
}

/// <summary>The talk that the user has just become a member of.</summary>
/// <param name="IsNew">Whether the user has called somebody, and not joined others.</param>
internal sealed record JoinedTalk(string VosselId, bool IsNew);

/// <summary>The way into a talk: call somebody or everybody, or join one that is going on. The list is up to date while it is shown.</summary>
internal sealed class TalkSheet : RowSheet
{
    private const float SecondsBetweenPolls = 2;
    private const int MaxVisibleRows = 7;
    private CancellationTokenSource? _polling;
    private TalkList _list = new([], [], [], null, null, null, [], []);

    /// <summary>Who had called in vain when the sheet opened.</summary>
    private TalkFriend[] _missed = [];

    /// <summary>The buttons of the rows, by the friend whom they call or join. An empty key calls everybody.</summary>
    private readonly Dictionary<string, SceneObject> _buttons = [];

    /// <summary>What these do at present: a friend whom the user could call may call them meanwhile.</summary>
    private readonly Dictionary<string, Func<Task>> _work = [];

    private readonly BooleanCounter _entering = new();

    private static IncomingCall Calls => Host.Get<IncomingCall>();

    /// <summary>Whether the user is on their way into a talk.</summary>
    public bool IsEntering => _entering.Value.CurrentValue;

    /// <summary>Whose calls the user has neither answered nor declined, nor seen here since. Some may still ring.</summary>
    public TalkFriend[] UnansweredCallers => _list.Missed;

    public override IEnumerable<FrontPageEntry> Entries =>
        [
            new("Talk", "Icons/phone_call_fill", Label.TalkTitle, Order: 26, () => TryAsync(FollowAsync()).Forget())
            {
                News = MissedText(Calls.Missed),
            },
        ];

    protected override void OnDisable() => CancellationTokenSourceHelper.SafeRelease(ref _polling);

    public Task JoinAsync(string vosselId) => TryAsync(EnterAsync(vosselId));

    /// <summary>Whether the user waits in this talk, and all whom they have called have declined.</summary>
    public bool IsDeclined(string vosselId) => _list.Declined == vosselId;

    /// <summary>Whether the user waits in this talk, and no program runs of those who could still answer.</summary>
    public bool IsUnheard(string vosselId) => _list.Away == vosselId;

    /// <summary>Whether the user's call from this talk still rings for somebody.</summary>
    public bool IsRinging(string vosselId) => _list.Ringing == vosselId;

    /// <summary>Whether there are no other users, or all have blocked the user or are blocked. A talk can be opened all the same, for whoever comes.</summary>
    public bool HasNobodyToCall => _list.Callees.Length == 0;

    /// <summary>Why the user's call doesn't ring yet for some of those whom they have called; empty if it rings for all.</summary>
    public string BusyText { get; private set; } = "";

    private async Task FollowAsync()
    {
        _missed = Calls.TakeMissed();
        Open(Text(Label.TalkTitle), _missed is [] ? Text(Label.TalkNote) : MissedText(_missed));
        _buttons.Clear();
        ShowRows(_list.Talks, isOnTop: false);
        ScrollToTop();
        var cancel = CancellationTokenSourceHelper.Recreate(ref _polling);
        while (true)
        {
            var talks = await FetchTalksAsync();
            if (cancel.IsCancellationRequested || !IsShown)
                return;
            ShowRows(talks, isOnTop: true);
            await App.Frame.Delay(SecondsBetweenPolls, cancel, Clock.Real);
        }
    }

    /// <summary>Returns the talks of the last refresh if the servers don't answer. The next one tries again.</summary>
    public async Task<OpenTalk[]> FetchTalksAsync()
    {
        try
        {
            _list = await CallAsync<TalkList>("v1/vossel/list", new { });
            BusyText = string.Join(
                "\n",
                ((string[])[Busy(Label.TalkCalledOnAir, _list.OnAir), Busy(Label.TalkCalledInTalk, _list.InTalk)]).Where(static line => line != "")
            );
        }
        catch (HttpRequestException)
        {
            // A call goes on ringing meanwhile.
        }
        return _list.Talks;

        static string Busy(string label, string[] names) => names.Length == 0 ? "" : Localizer.GetFormattedString(label, string.Join(", ", names));
    }

    private static string NamesOf(IEnumerable<TalkFriend> friends) => string.Join(", ", friends.Select(static friend => friend.Nickname));

    public static string MissedText(TalkFriend[] friends) =>
        friends.Length == 0 ? "" : Localizer.GetFormattedString(Label.TalkMissed, NamesOf(friends));

    /// <summary>
    /// Nothing that the user may be aiming at moves, or they would call somebody else: a row that is no longer needed only loses its button. The sheet
    /// grows upwards, so a new row comes on top; once the sheet is full, it comes last.
    /// </summary>
    private void ShowRows(OpenTalk[] talks, bool isOnTop)
    {
        // Whoever may call everybody may still do so when only one is left.
        var needed = new HashSet<string> { "" };
        foreach (var talk in talks)
            // Its row is that of who has been in it longest: there's one also for a friend who calls again and again, or whom others join.
            Add(talk.Members[0].PumloId, talk.Names, talk.IconUrl, "JoinTalkButton", Label.HostCollabJoin, () => EnterAsync(talk.VosselId));
        if (_list.Callees.Length != 1)
            Add("", Text(Label.TalkNew), "", "StartTalkButton", Label.TalkStart, () => EnterAsync(null));
        // Whoever is in one of the talks above is met there.
        var others = _list.Callees.ExceptBy(talks.SelectMany(static talk => talk.Members).Select(static member => member.PumloId), IdOf);
        foreach (var friend in others.OrderByDescending(HasMissed))
        {
            var label = HasMissed(friend) ? Label.TalkCallBack : Label.TalkCall;
            Add(friend.PumloId, friend.Nickname, friend.IconUrl, $"Call-{friend.Nickname}", label, () => EnterAsync(null, friend.PumloId));
        }
        if (Host.Options.IsDebug)
            Add(
                "Emulator",
                "Emulator",
                "",
                "EmulateTalkButton",
                Label.CommonOk,
                () => EnterAsync(_list.Talks.LastOrDefault()?.VosselId, isEmulated: true)
            );
        foreach (var (key, button) in _buttons)
            button.Active = needed.Contains(key);
        LimitHeight(MaxVisibleRows);

        static string IdOf(TalkFriend friend) => friend.PumloId;

        bool HasMissed(TalkFriend friend) => _missed.Any(missed => missed.PumloId == friend.PumloId);

        void Add(string key, string name, string faceUrl, string buttonName, string label, Func<Task> work)
        {
            needed.Add(key);
            _work[key] = work;
            if (_buttons.TryGetValue(key, out var button))
            {
                SetLabel(button.Parent!, name);
                SetLabel(button, Text(label));
                button.Name = buttonName;
                return;
            }
            var row = AddRow(name, faceUrl: faceUrl);
            _buttons[key] = AddButton(row, buttonName, Text(label), () => _work[key]());
            if (isOnTop && _buttons.Count < MaxVisibleRows)
                row.SiblingIndex = 0;
        }
    }

    /// <summary>A user who does not allow the microphone can still listen.</summary>
    /// <param name="vosselId">Null opens a new talk.</param>
    /// <param name="callee">For whom a new talk rings; null for everybody.</param>
    private async Task EnterAsync(string? vosselId, string? callee = null, bool isEmulated = false)
    {
        // Whoever answers a call hasn't seen the others here, so those ring afterwards.
        if (IsShown)
        {
            Calls.Notice(_list.Talks);
            Calls.Hide();
        }
        using var entering = _entering.Increment();
        Hide();
        if (!isEmulated && !Host.Get<MicrophoneQuestion>().IsAnswered)
        {
            await Host.Get<MicrophoneQuestion>().AskAsync(Lifetime);
            if (!Host.Get<MicrophoneQuestion>().IsAnswered)
                return;
        }
        var joined = await Host.AwaitWithSpinnerAsync(JoinOrOpenTalkAsync(vosselId, callee));
        Host.Get<TalkScreen>().Enter(joined, isEmulated);
    }

    /// <summary>Leaves the talk again if the user has gone elsewhere before the response.</summary>
    private async Task<JoinedTalk> JoinOrOpenTalkAsync(string? vosselId, string? callee)
    {
        var moves = Host.NavigationCount;
        var joined = vosselId is null
            ? await CallAsync<JoinedTalk>("v1/vossel/open", new { callee })
            : await CallAsync<JoinedTalk>("v1/vossel/join", new { vosselId });
        if (Host.NavigationCount != moves)
            await Host.CallAsUserAsync("v2/vossel/leave", new { vosselId = joined.VosselId }, Lifetime);
        return joined;
    }

    /// <param name="Callees">Everybody whom the user can call.</param>
    /// <param name="Declined">The talk in which the user waits although all whom they have called have declined.</param>
    /// <param name="Away">The talk in which the user waits although those who could still answer are away.</param>
    /// <param name="Ringing">The talk with the user from which it still rings for somebody who could answer.</param>
    /// <param name="OnAir">Those for whom the user's call doesn't ring before their live is over.</param>
    /// <param name="InTalk">Those for whom it doesn't ring before they have left another talk.</param>
    private sealed record TalkList(
        OpenTalk[] Talks,
        TalkFriend[] Callees,
        TalkFriend[] Missed,
        string? Declined,
        string? Away,
        string? Ringing,
        string[] OnAir,
        string[] InTalk
    );
}
