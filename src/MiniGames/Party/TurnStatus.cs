namespace Tesmira.MiniGames;

/// <summary>A player of a game in which players take turns.</summary>
public abstract record TurnMember : PartyMember
{
    public int Point { get; set; }

    /// <summary>How many turns this player has finished.</summary>
    public int QuestionCount { get; set; }

    /// <summary>Each game serialises it under a name of its own.</summary>
    internal bool HasTurn { get; set; }
}

public abstract class TurnStatus<TMember> : PartyStatus<TMember>
    where TMember : TurnMember, new()
{
    public string? Theme { get; set; }

    /// <summary>How many turns everybody has had.</summary>
    public int Round { get; set; }

    public TMember? GetCurrent() => GetPlayers().FirstOrDefault(static member => member.HasTurn);

    /// <summary>Counted from 1 through the whole game.</summary>
    public int GetTurnNumber() => Array.IndexOf(Members ?? [], GetCurrent()) + Round * GetMemberCount() + 1;

    /// <summary>Those with the most points; several in a tie.</summary>
    public TMember[] GetWinners() => [.. GetPlayers().Where(member => member.Point == GetPlayers().Max(static other => other.Point))];

    /// <summary>Passes over those who have left the stage, each at most once.</summary>
    public void NextTurn(IReadOnlyList<string> onStage)
    {
        for (var passed = 0; passed < GetMemberCount(); passed++)
        {
            PassTurn();
            if (onStage.Contains(GetCurrent()!.PumloId!))
                return;
        }
    }

    private void PassTurn()
    {
        TMember[] players = [.. GetPlayers()];
        var current = GetCurrent() ?? players[0];
        current.HasTurn = false;
        current.QuestionCount++;
        players[(Array.IndexOf(players, current) + 1) % players.Length].HasTurn = true;
        if (players.All(player => player.QuestionCount == current.QuestionCount))
            Round++;
    }
}
