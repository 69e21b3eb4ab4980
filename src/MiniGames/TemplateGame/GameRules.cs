/*
 * Defines a small button game: its member, input and status types, and the rules that work on
 * them. PushButton and EndGame wrap a move in a copy of the status and send it; TreatInput checks
 * it, and Score adds the point to a player on stage or to the viewers' shared total. Begin opens
 * the game phase, and only the owner's end input leads to the result.
 */
using System.Text.Json.Serialization;

namespace Tesmira.MiniGames.TemplateGame;

public sealed record TemplateGameMember : PartyMember
{
    public int Point { get; set; }
}

public sealed record TemplateGameInput(int InputType = 0, string? PumloId = null, int IncreaseScore = 0)
{
    public const int InputGameButton = 1;
    public const int InputEndButton = 2;
}

public sealed class GameStatus : PartyStatus<TemplateGameMember>
{
    public const int PhaseGame = 1;
    public const int PhaseResult = 2;

    /// <summary>
    /// Kept out of the JSON, so the timer doesn't travel with the status.
    /// </summary>
    [JsonIgnore]
    public override int TimerSecond { get; set; }
    public int ViewerPoint { get; set; }

    [JsonPropertyOrder(1)]
    public TemplateGameInput? InputCommand { get; set; }
}

/// <summary>The smallest whole game, to copy from: players press for points of their own, viewers for points that they share.</summary>
public sealed class GameRules(Party party) : PartyGame<GameStatus, GameStatus>(party)
{
    public override bool IsOver => Phase == GameStatus.PhaseResult;

    protected override bool RepeatsPhase => Phase == GameStatus.PhaseGame;

    public override void Restart() => Start();

    public void PushButton(bool isGood) => Send(new(TemplateGameInput.InputGameButton, Party.Self, isGood ? 1 : -1));

    public void EndGame() => Send(new(TemplateGameInput.InputEndButton, Party.Self));

    protected override void Begin()
    {
        // The default input has type 0, which TreatInput ignores.
        NowStatus.InputCommand = new();
        Enter(GameStatus.PhaseGame);
    }

    protected override void TreatInput(GameStatus command, string sender)
    {
        if (command.InputCommand is not { InputType: not 0 } input)
            return;
        var isRunning = Phase == GameStatus.PhaseGame;
        // Only steps of exactly 1 or -1 count, so a command can't carry a larger score. Refused
        // inputs change nothing, but the status is still published.
        if (isRunning && input.InputType == TemplateGameInput.InputEndButton && sender == Party.Owner)
            NowStatus.Phase = GameStatus.PhaseResult;
        else if (isRunning && input is { InputType: TemplateGameInput.InputGameButton, IncreaseScore: 1 or -1 })
            Score(sender, input.IncreaseScore);
        Publish();
    }

    private void Score(string user, int score)
    {
        // Who has left the stage is a viewer. Their own points stay theirs.
        if (Party.OnStage.Contains(user) && NowStatus.GetMemberByPumloId(user) is { } player)
            player.Point += score;
        else
            NowStatus.ViewerPoint += score;
    }

    private void Send(TemplateGameInput input)
    {
        // The input goes on a copy, so sending a move leaves this player's NowStatus as it is.
        var command = CopyStatus();
        command.InputCommand = input;
        command.IncrementCommandIndex(Party.Self);
        SendCommand(command);
    }
}
