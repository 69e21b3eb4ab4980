using System.Text.Json;
using System.Text.Json.Serialization;

namespace Tesmira.MiniGames.RazivodiZuraDuvuva;

public sealed record Member : PartyMember
{
    [JsonIgnore]
    public override int CommandIndex { get; set; }
}

/// <summary>A player's word, and the votes of and for that player.</summary>
public sealed class GameMember
{
    /// <summary>Null if it isn't in the ranking.</summary>
    public string? EntryWord { get; set; } = "";

    public string? VoteTo { get; set; } = "";
    public int VoteViewerCount { get; set; }

    /// <summary>The first few of those viewers, whose icons the ranking shows.</summary>
    public List<string> VoteViewers { get; set; } = [];
}

/// <summary>Indexes into the lists of keywords and genres, which every device has.</summary>
public sealed record Theme(int KeywordId = 0, int GenreId = 0);

/// <summary>The part of the round's data that a state sends. The rest is null and left out.</summary>
public sealed record StateParameter(
    [property: JsonIgnore(Condition = JsonIgnoreCondition.WhenWritingNull)] Dictionary<string, string?>? EntryWordDictionary = null,
    [property: JsonIgnore(Condition = JsonIgnoreCondition.WhenWritingNull)] Theme? Theme = null,
    [property: JsonIgnore(Condition = JsonIgnoreCondition.WhenWritingNull)] Dictionary<string, GameMember>? MemberInfos = null,
    [property: JsonIgnore(Condition = JsonIgnoreCondition.WhenWritingNull)] int? Timer = null,
    [property: JsonIgnore(Condition = JsonIgnoreCondition.WhenWritingNull)] List<string>? Voters = null
);

public sealed record Command(string? SenderPumloId, int CommandIndex, string? CommandName, JsonElement? Parameter)
{
    public const string EntryWord = "entry_word";
    public const string VoteFromMember = "vote_from_member";
    public const string VoteFromViewer = "vote_from_viewer";

    /// <summary>Returns null if the parameter isn't an object of this type.</summary>
    public T? BuildCommandParameter<T>() => Parameter is { ValueKind: JsonValueKind.Object } json ? MultiGameUtil.FromJson<T>(json) : default;
}

public sealed record EntryWordCommandParameter(string? Text);

public sealed record VoteCommandParameter(string? ToPumloid);

/// <summary>Serialised as the name of the phase, with the round's data as that state's parameter.</summary>
public sealed class Status : PartyStatus<Member>
{
    public const int EntryWord = 1;
    public const int Debate = 2;
    public const int Vote = 3;
    public const int Ranking = 4;
    private static readonly string[] StateNames = ["prepare_game", "entry_word", "debate", "vote", "result"];

    [JsonIgnore]
    public override int Phase { get; set; }

    [JsonIgnore]
    public override int TimerSecond { get; set; }

    [JsonIgnore]
    public Theme Theme { get; set; } = new();

    /// <summary>By the player's id.</summary>
    [JsonIgnore]
    public Dictionary<string, GameMember> Table { get; set; } = [];

    /// <summary>The viewers who have voted in this round.</summary>
    [JsonIgnore]
    public List<string> Voters { get; set; } = [];

    [JsonPropertyOrder(1)]
    public string StateName
    {
        get => StateNames[Phase];
        set => Phase = Array.IndexOf(StateNames, value) is >= 0 and var phase ? phase : throw new JsonException($"There is no state '{value}'.");
    }

    [JsonPropertyOrder(1)]
    public StateParameter? State
    {
        get =>
            Phase switch
            {
                EntryWord or Debate => new(
                    Table.ToDictionary(static entry => entry.Key, static entry => entry.Value.EntryWord),
                    Theme,
                    Timer: TimerSecond
                ),
                Vote => new(null, Theme, Table, TimerSecond, Voters),
                Ranking => new(null, Theme, Table),
                _ => new(),
            };
        set
        {
            Theme = value?.Theme ?? new();
            TimerSecond = value?.Timer ?? 0;
            Voters = value?.Voters ?? [];
            Table =
                value?.MemberInfos
                ?? value?.EntryWordDictionary?.ToDictionary(static entry => entry.Key, static entry => new GameMember { EntryWord = entry.Value })
                ?? [];
        }
    }

    [JsonPropertyOrder(1)]
    public string? SenderPumloId { get; set; }

    /// <summary>Grows with each change.</summary>
    [JsonPropertyOrder(1)]
    public int PhaseIndex { get; set; }

    public IEnumerable<string> GetVotersFor(string pumloId) => Table.Where(entry => entry.Value.VoteTo == pumloId).Select(static entry => entry.Key);

    public int CountVotes(string pumloId) => GetVotersFor(pumloId).Count() + (Table.GetValueOrDefault(pumloId)?.VoteViewerCount ?? 0);

    /// <summary>Most votes first. Players with equally many keep the order of their places.</summary>
    public string[] GetRanking() => [.. GetPlayerIds().Where(id => Table.GetValueOrDefault(id)?.EntryWord is not null).OrderByDescending(CountVotes)];

    /// <summary>Several in a tie. Whoever is the only one left wins with a viewer's vote.</summary>
    public string[] GetWinners()
    {
        var ranking = GetRanking();
        return ranking is [var only] && CountVotes(only) == 0 ? [] : Array.FindAll(ranking, player => CountVotes(player) == CountVotes(ranking[0]));
    }
}
