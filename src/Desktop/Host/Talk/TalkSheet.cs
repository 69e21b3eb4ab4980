using System.Net.Http;

namespace Tesmira.Desktop;

/// <summary>A talk that the user can join.</summary>
/// <param name="Call">Changes when somebody calls from the talk, so that it rings again.</param>
/// <param name="IsRinging">Whether that call still waits for answers.</param>
internal sealed record OpenTalk(string VosselId, int Call, bool IsRinging, string[] Nicknames, string IconUrl)
{
    public string Names => string.Join(", ", Nicknames);
}

/// <summary>The talk that the user has just become a member of.</summary>
/// <param name="OnAir">Those for whom a new talk doesn't ring before their live is over. Null for a talk that others have opened.</param>
/// <param name="InTalk">Those for whom it doesn't ring before they have left another talk.</param>
internal sealed record JoinedTalk(string VosselId, string[]? OnAir, string[]? InTalk)
{
    public bool IsNew => OnAir is not null;
}

/// <summary>The way into a talk: start one, or join one that is going on. The list is up to date while it is shown.</summary>
internal sealed class TalkSheet : RowSheet
{
    private const float SecondsBetweenPolls = 2;
    private const int MaxRows = 5;
    private CancellationTokenSource? _polling;
    private TalkList _list = new([], []);

    /// <summary>Who had called in vain when the sheet opened.</summary>
    private string _missed = "";

    private static IncomingCall Calls => Host.Get<IncomingCall>();

    public override IEnumerable<FrontPageEntry> Entries =>
        [
            new("Talk", "Icons/phone_call_fill", Label.TalkTitle, Order: 26, () => TryAsync(FollowAsync()).Forget())
            {
                News = MissedText(Calls.Missed),
            },
        ];

    protected override void OnDisable() => CancellationTokenSourceHelper.SafeRelease(ref _polling);

    public Task JoinAsync(string vosselId) => TryAsync(EnterAsync(vosselId));

    private async Task FollowAsync()
    {
        _missed = Calls.TakeMissed();
        ShowRows([]);
        var cancel = CancellationTokenSourceHelper.Recreate(ref _polling);
        var shown = "";
        while (true)
        {
            var talks = await FetchTalksAsync();
            if (cancel.IsCancellationRequested || !IsShown)
                return;
            var now = string.Concat(talks.Select(static talk => talk.VosselId + talk.Names)) + NamesOf(_list.Callees);
            if (now != shown)
                ShowRows(talks);
            shown = now;
            await App.Frame.Delay(SecondsBetweenPolls, cancel, Clock.Real);
        }
    }

    /// <summary>Returns the talks of the last refresh if the servers don't answer. The next one tries again.</summary>
    public async Task<OpenTalk[]> FetchTalksAsync()
    {
        try
        {
            _list = await CallAsync<TalkList>("v1/vossel/list", new { });
        }
        catch (HttpRequestException)
        {
            // A call goes on ringing meanwhile.
        }
        return _list.Talks;
    }

    private static string NamesOf(IEnumerable<Callee> callees) => string.Join(", ", callees.Select(static callee => callee.Nickname));

    private static string NewTalkText(Callee[] callees) =>
        callees switch
        {
            [] => Text(Label.TalkNew),
            [var friend] => Localizer.GetFormattedString(Label.TalkNewWith, friend.Nickname),
            _ => $"{Text(Label.TalkNew)}\n{NamesOf(callees)}",
        };

    private static string MissedText(string names) => names == "" ? "" : Localizer.GetFormattedString(Label.TalkMissed, names);

    private void ShowRows(OpenTalk[] talks)
    {
        Open(Text(Label.TalkTitle), _missed == "" ? Text(Label.TalkNote) : MissedText(_missed));
        foreach (var talk in talks.TakeLast(MaxRows))
            AddButton(AddRow(talk.Names, faceUrl: talk.IconUrl), "JoinTalkButton", Text(Label.HostCollabJoin), () => EnterAsync(talk.VosselId));
        var newTalkRow = AddRow(NewTalkText(_list.Callees), faceUrl: _list.Callees is [var friend] ? friend.IconUrl : "");
        AddButton(newTalkRow, "StartTalkButton", Text(_missed == "" ? Label.TalkStart : Label.TalkCallBack), () => EnterAsync(null));
        if (Host.Options.IsDebug)
            AddButton(
                AddRow("Emulator"),
                "EmulateTalkButton",
                Text(Label.CommonOk),
                () => EnterAsync(talks.LastOrDefault()?.VosselId, isEmulated: true)
            );
    }

    /// <summary>A user who does not allow the microphone can still listen.</summary>
    /// <param name="vosselId">Null opens a new talk.</param>
    private async Task EnterAsync(string? vosselId, bool isEmulated = false)
    {
        Calls.Notice(_list.Talks);
        Hide();
        if (!isEmulated && !Host.Get<MicrophoneQuestion>().IsAnswered)
            await Host.Get<MicrophoneQuestion>().AskAsync(Lifetime);
        var joined = await Host.AwaitWithSpinnerAsync(JoinOrOpenTalkAsync(vosselId));
        Host.Get<TalkScreen>().Enter(joined, isEmulated);
    }

    /// <summary>Leaves the talk again if the user has gone elsewhere before the response.</summary>
    private async Task<JoinedTalk> JoinOrOpenTalkAsync(string? vosselId)
    {
        var moves = Host.NavigationCount;
        var joined = await CallAsync<JoinedTalk>(vosselId is null ? "v1/vossel/open" : "v1/vossel/join", new { vosselId });
        if (Host.NavigationCount != moves)
            await Host.CallAsUserAsync("v2/vossel/leave", new { vosselId = joined.VosselId }, Lifetime);
        return joined;
    }

    /// <param name="Callees">For whom a new call rings.</param>
    private sealed record TalkList(OpenTalk[] Talks, Callee[] Callees);

    private sealed record Callee(string Nickname, string IconUrl);
}
