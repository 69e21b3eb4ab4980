namespace Tesmira.LocalServers;

/// <summary>One side of a battle: a boat and what it has scored.</summary>
internal sealed class Team(Battle battle)
{
    public Battle Battle => battle;
    public FishingMatch Match { get; set; } = null!;
    public long Score { get; private set; }
    public double ScoredAt { get; private set; }
    public Team Rival => battle.Teams[0] == this ? battle.Teams[1] : battle.Teams[0];

    /// <summary>When its host was last connected.</summary>
    public double HostSeenAt { get; set; }

    public void Add(long points)
    {
        Score += points;
        ScoredAt = battle.Now;
    }
}

/// <summary>Two matches on one clock. Whoever uses either of them holds the lock of both.</summary>
internal sealed class Battle
{
    private readonly FishingRules _rules;
    private readonly TimeProvider _clock;
    private readonly long _startTimestamp;
    private readonly Func<double?> _playTimeOverride;
    private double _skipped;
    private double _announceAt;

    /// <param name="rules">Contains the battle's times.</param>
    /// <param name="clock">The clock of both matches.</param>
    /// <param name="playTimeOverride">Returns a developer's play time; called when the start is set.</param>
    public Battle(FishingRules rules, TimeProvider clock, Func<double?> playTimeOverride)
    {
        _rules = rules;
        _clock = clock;
        _startTimestamp = clock.GetTimestamp();
        _playTimeOverride = playTimeOverride;
        Teams = [new(this), new(this)];
    }

    /// <summary>The first team has waited longer.</summary>
    public Team[] Teams { get; }
    public double StartsAt { get; private set; } = double.PositiveInfinity;
    public double EndsAt { get; private set; } = double.PositiveInfinity;
    public bool IsDecided { get; private set; }
    public double Now => _clock.GetElapsedTime(_startTimestamp).TotalSeconds + _skipped;
    public bool IsRunning => Now >= StartsAt && Now < EndsAt;

    /// <summary>Seconds until the end; 0 when the battle isn't running.</summary>
    public double TimeLeft => IsRunning ? EndsAt - Now : 0;

    /// <summary>
    /// A team without its host loses. Of equal scores, the one reached earlier wins; without any score, the team that waited longer.
    /// </summary>
    private Team? Winner =>
        Teams.Where(team => team.Match.HasHost).OrderByDescending(team => team.Score).ThenBy(team => team.ScoredAt).FirstOrDefault();

    public void Tick()
    {
        if (IsDecided)
            return;
        if (double.IsInfinity(StartsAt))
        {
            if (Now < _rules.BattlePatience && !Teams.All(team => team.Match.IsOver || team.Match.IsFullyManned))
                return;
            StartsAt = Now + _rules.BattleLead;
            EndsAt = StartsAt + (_playTimeOverride() ?? _rules.BattleTime);
        }
        EndIfDeserted();
        if (Now >= _announceAt)
            Announce();
        if (Now < EndsAt + _rules.BattlePause)
            return;
        var winner = Winner;
        foreach (var team in Teams)
            team.Match.Conclude(isWin: team == winner);
        // Set only now: if a payment can't be stored because the disk is full, the next tick tries again.
        IsDecided = true;
    }

    /// <summary>Moves the clock forward until this many seconds are left.</summary>
    public bool TrySkip(double left)
    {
        if (!IsRunning || Now > EndsAt - left)
            return false;
        _skipped += EndsAt - left - Now;
        return true;
    }

    /// <summary>Tells both teams of something that one of them did.</summary>
    public void Notify(string type, string user, FishRow? fish = null)
    {
        foreach (var team in Teams)
            team.Match.Broadcast(
                "vodo_notification",
                new
                {
                    message_type = type,
                    user_id = user,
                    fish_id = fish?.Id ?? 0,
                    name_lang_key = fish?.NameKey ?? "",
                }
            );
    }

    public void AnnounceScores(Team? scorer = null, long points = 0)
    {
        foreach (var team in Teams)
            team.Match.Broadcast(
                "team_battle_score",
                new { scores = new Dictionary<string, object> { ["MYTEAM"] = Of(team), ["OPPONENTTEAM"] = Of(team.Rival) } }
            );

        object Of(Team team) => new { score = team.Score, diff_score = team == scorer ? points : 0 };
    }

    /// <summary>
    /// Nobody fishes on against a team that has gone. A program that can't reconnect at once takes its player back to the harbour, so a host who
    /// stays away won't return.
    /// </summary>
    private void EndIfDeserted()
    {
        foreach (var team in Teams.Where(team => team.Match.HasHost))
            team.HostSeenAt = Now;
        if (!IsRunning || Array.Find(Teams, team => Now - team.HostSeenAt > _rules.BattleAbsence) is not { } deserted)
            return;
        Notify("footer_left", deserted.Match.Host);
        TrySkip(left: 0);
        _announceAt = Now;
    }

    /// <summary>Called every second, so that players who join late or come back get the current state.</summary>
    private void Announce()
    {
        _announceAt = Now + 1;
        var time = new
        {
            start_time = (long)(1000 * StartsAt),
            end_time = (long)(1000 * EndsAt),
            current_time = (long)(1000 * Now),
        };
        foreach (var team in Teams)
        {
            team.Match.Broadcast("team_battle_time", time);
            team.Match.AnnounceFighters();
        }
        AnnounceScores();
    }
}
