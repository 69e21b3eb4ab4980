using static Tesmira.MiniGames.RazivodiZuraDuvuva.Status;

namespace Tesmira.MiniGames.RazivodiZuraDuvuva;

/// <summary>Every player makes up a word for a theme; after a discussion everybody votes for the best. The owner ends each phase.</summary>
public sealed class GameRules(Party party, ThemeLists themes) : PartyGame<Status, Command>(party)
{
    public const int MaxWordLength = 10;

    /// <summary>Latin letters are half as wide as Japanese characters, and say less.</summary>
    public const int MaxLatinWordLength = 20;
    private const int MaxResultVoteViewerCount = 9;
    private const int EntryWordTimeLimit = 180;
    private const int DebateTimeLimit = 300;
    private const int VoteTimeLimit = 120;
    private const float SendCommandInterval = 2;

    private Command? _nowCommand;
    private int _commandIndex;
    private int _commandPhase;
    private (int Phase, Theme? Theme) _shown;
    private double _countdownStart;

    public ThemeLists Themes => themes;

    /// <summary>A player who has left the stage watches, too, until they come back.</summary>
    public bool IsViewer => NowStatus.GetMemberByPumloId(Party.Self) is null || !Party.OnStage.Contains(Party.Self);

    /// <summary>The word that this user has entered, even if the owner hasn't received it yet.</summary>
    public string OwnWord =>
        OwnCommand?.BuildCommandParameter<EntryWordCommandParameter>()?.Text ?? NowStatus.Table.GetValueOrDefault(Party.Self)?.EntryWord ?? "";

    /// <summary>Whether there is a word by somebody else. A player whom all others have left leaves the vote to the viewers.</summary>
    public bool CanVote => Party.OnStage.Any(id => id != Party.Self && NowStatus.Table.ContainsKey(id));

    public bool HasVoted => Phase == Status.Vote && (OwnCommand is not null || HasVote(Party.Self));

    public override bool IsOver => Phase == Ranking;
    public override bool IsDiscussion => Phase == Debate;

    protected override bool RepeatsPhase => Phase != PartyStatus.PhaseBeforeStart;
    protected override bool CountsDown => Phase is Status.EntryWord or Debate or Status.Vote && App.Time.Now >= _countdownStart;

    /// <summary>Also in the discussion: a word may be on its way, or still in its writer's field, when the owner reveals them.</summary>
    private bool TakesWords => Phase is Status.EntryWord or Debate;

    /// <summary>A word that was on its way when the owner revealed them is still sent again in the discussion.</summary>
    private Command? OwnCommand => _commandPhase == Phase || (_commandPhase == Status.EntryWord && Phase == Debate) ? _nowCommand : null;

    /// <summary>How long the banner of a phase is shown; its countdown waits for it.</summary>
    public static float IntroSeconds(int phase) =>
        phase switch
        {
            Status.EntryWord => 6,
            Debate => 3,
            Ranking => 4,
            _ => 0,
        };

    public override void Connect(string url)
    {
        Keep(
            Changed
                .Where(_ => _shown != (Phase, NowStatus.Theme))
                .Subscribe(_ =>
                {
                    if (Phase != Debate || NowStatus.Theme != _shown.Theme)
                        _nowCommand = null;
                    _shown = (Phase, NowStatus.Theme);
                    _countdownStart = App.Time.Now + IntroSeconds(Phase);
                })
        );
        Every(SendCommandInterval, RepeatCommand);
        Every(1, SendVotes);
        base.Connect(url);
    }

    public void EntryWord(string text)
    {
        var word = text.Trim();
        if (TakesWords && word != "" && word != OwnWord)
            Send(Command.EntryWord, new EntryWordCommandParameter(word));
    }

    public void Vote(string pumloId)
    {
        if (Phase == Status.Vote && !HasVoted)
            Send(IsViewer ? Command.VoteFromViewer : Command.VoteFromMember, new VoteCommandParameter(pumloId));
    }

    /// <summary>Ends the phase, on the owner's request.</summary>
    public void Close(int phase)
    {
        if (!Party.IsOwner || phase != Phase)
            return;
        if (phase == Status.Vote)
            WithdrawAbsentWords();
        if (phase == Ranking)
            Reset();
        else
            Enter(phase + 1, phase == Status.EntryWord ? DebateTimeLimit : VoteTimeLimit);
    }

    protected override void Begin()
    {
        NowStatus.Theme = themes.Lottery();
        NowStatus.PhaseIndex = 0;
        NowStatus.Table = NowStatus.GetPlayerIds().ToDictionary(static id => id, static _ => new GameMember());
        Enter(Status.EntryWord, EntryWordTimeLimit);
    }

    protected override object? RoundOf(Status status) => status.Theme;

    protected override void SendPhase()
    {
        NowStatus.SenderPumloId = Party.Self;
        NowStatus.PhaseIndex++;
        base.SendPhase();
    }

    /// <summary>Whether a vote is a player's or a viewer's depends on who sent it, not on the command's name.</summary>
    protected override void TreatInput(Command command, string sender)
    {
        var player = NowStatus.Table.GetValueOrDefault(sender);
        if (TakesWords && command.CommandName == Command.EntryWord && player is not null)
        {
            if (command.BuildCommandParameter<EntryWordCommandParameter>()?.Text is not { } word || word == player.EntryWord)
                return;
            player.EntryWord = word.Shorten(MaxLatinWordLength);
            Publish();
        }
        else if (Phase == Status.Vote && command.CommandName is Command.VoteFromMember or Command.VoteFromViewer && !HasVote(sender))
        {
            var author = command.BuildCommandParameter<VoteCommandParameter>()?.ToPumloid ?? "";
            if (author != sender && NowStatus.Table.TryGetValue(author, out var word))
                Count(sender, player, author, word);
        }
    }

    private bool HasVote(string user) => !string.IsNullOrEmpty(NowStatus.Table.GetValueOrDefault(user)?.VoteTo) || NowStatus.Voters.Contains(user);

    private void Count(string voter, GameMember? player, string author, GameMember word)
    {
        if (player is not null)
        {
            player.VoteTo = author;
            Publish();
            return;
        }
        NowStatus.Voters.Add(voter);
        if (word.VoteViewerCount < MaxResultVoteViewerCount)
            word.VoteViewers.Add(voter);
        word.VoteViewerCount++;
        Redraw();
    }

    /// <summary>Nobody could vote for a player who wasn't on stage, so they don't come last.</summary>
    private void WithdrawAbsentWords()
    {
        foreach (var (id, player) in NowStatus.Table)
            if (!Party.OnStage.Contains(id) && NowStatus.CountVotes(id) == 0)
                player.EntryWord = null;
    }

    /// <summary>There can be many viewers, so their votes are sent once a second.</summary>
    private void SendVotes()
    {
        if (Party.IsOwner && Phase == Status.Vote)
            SendPhase();
    }

    private void Send(string name, object parameter)
    {
        _commandIndex++;
        _nowCommand = new(Party.Self, _commandIndex, name, MultiGameUtil.ToJson(parameter));
        _commandPhase = Phase;
        SendCommand(_nowCommand);
        Redraw();
    }

    /// <summary>Repeats the last command, which may have been lost. Receiving it twice changes nothing.</summary>
    private void RepeatCommand()
    {
        if (!Party.IsOwner && OwnCommand is { } command && !HasVote(Party.Self))
            Party.Client.SendGameMessage(GameMessageType.Command, command);
    }
}

public sealed class RazivodiZuraDuvuvaInitializer : MiniGameInitializer<GameManager>;

public sealed class GameManager : PartyManager<GameRules>
{
    protected override string StagePrefabPath => "Prefabs/RazivodiZuraDuvuvaStage.prefab";

    protected override async Task<GameRules> CreateGameAsync(Party party, Roster roster)
    {
        var keywords = (await LoadListAsync<Lists>("TextAssets/keywords.json")).Keywords.Filled("keywords");
        var genres = (await LoadListAsync<Lists>("TextAssets/genres.json")).Genres.Filled("genres");
        return new(party, new ThemeLists([.. keywords.Select(static entry => entry.Keyword)], [.. genres.Select(static entry => entry.Genre)]));
    }

    private sealed record Lists(Entry[]? Keywords, Entry[]? Genres);

    private sealed record Entry(string Keyword = "", string Genre = "");
}
