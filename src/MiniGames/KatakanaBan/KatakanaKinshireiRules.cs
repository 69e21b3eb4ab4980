using static Tesmira.MiniGames.KatakanaKinshirei.KatakanaKinshireiStatus;

namespace Tesmira.MiniGames.KatakanaKinshirei;

/// <summary>In turn, one player explains a loanword without using any, and picks who has guessed it. Both get a point.</summary>
public sealed class KatakanaKinshireiRules(Party party, IReadOnlyList<string> themes)
    : PartyGame<KatakanaKinshireiStatus, KatakanaKinshireiStatus>(party)
{
    public const float WinnerSeconds = 30;
    private const float AnnouncementSeconds = 2.5f;
    private const float ResultSeconds = 5;
    private const float AbsenceTimeoutAtStartSeconds = 10;
    private const float AbsenceTimeoutSeconds = 30;

    /// <summary>No theme comes a second time before all have been played.</summary>
    private readonly List<string> _unplayedThemes = [];

    /// <summary>Somebody else has written the theme in this turn, and the questioner may well repeat it.</summary>
    private bool _isThemeOut;

    public override string? TurnOf => CountsDown ? NowStatus.GetCurrentQuestionerPumloId() : null;
    public override string? Speaker => Phase is >= PhaseChangeQuestioner and <= PhaseDisplayResult ? NowStatus.GetCurrentQuestionerPumloId() : null;
    public bool IsQuestioner => NowStatus.GetCurrentQuestionerPumloId() == Party.Self && Party.OnStage.Contains(Party.Self);

    public override bool IsOver => Phase == PhaseDisplayWinner;

    protected override bool RepeatsPhase => Phase is PhaseInExplanation or PhaseSelectingCorrectAnswer;

    /// <summary>Called when somebody has guessed the word. The questioner then picks who it was.</summary>
    public void SelectUser() => Send(PhaseSelectingCorrectAnswer, null);

    public void SelectCorrectAnswer(string pumloId) => Send(PhaseDisplayResult, NowStatus.GetMemberByPumloId(pumloId));

    public void Pass() => Send(PhaseDisplayResult, null);

    /// <summary>A questioner who writes the theme loses the turn. On the owner's device only.</summary>
    public void Judge(string author, string comment)
    {
        if (!Party.IsOwner || Phase != PhaseInExplanation || !ContainsTheme(comment))
            return;
        if (author != NowStatus.GetCurrentQuestionerPumloId())
            _isThemeOut = true;
        else if (!_isThemeOut)
        {
            NowStatus.HasSlipped = true;
            EndTurn(null);
        }
    }

    protected override void Begin()
    {
        NowStatus.Members![0].IsQuestioner = true;
        Announce();
    }

    protected override void Continue()
    {
        if (Phase == PhaseChangeQuestioner)
            After(AnnouncementSeconds, () => Enter(PhaseInExplanation));
        else if (CountsDown)
            EndTurnIfAbsent(NowStatus.GetCurrentQuestionerPumloId(), AbsenceTimeoutAtStartSeconds, TimeOver);
        else if (Phase == PhaseDisplayResult)
            After(ResultSeconds, NextQuestioner);
        else if (Phase == PhaseDisplayWinner)
            After(WinnerSeconds, EndMatch);
    }

    protected override void TreatInput(KatakanaKinshireiStatus command, string sender)
    {
        if (!CountsDown || NowStatus.GetCurrent() is not { } questioner || questioner.PumloId != sender)
            return;
        questioner.CommandIndex = command.GetEvaluatedCommandIndex(sender);
        if (command.Phase == PhaseSelectingCorrectAnswer)
            Enter(PhaseSelectingCorrectAnswer);
        else if (command.Phase == PhaseDisplayResult)
            EndTurn(command.Respondent?.PumloId == sender ? null : NowStatus.GetMemberByPumloId(command.Respondent?.PumloId));
    }

    protected override void TimeOver() => EndTurn(null);

    protected override void CheckMemberConnection()
    {
        if (CountsDown)
            EndTurnIfAbsent(NowStatus.GetCurrentQuestionerPumloId(), AbsenceTimeoutSeconds, TimeOver);
    }

    private void Send(int phase, KatakanaKinshireiMember? respondent)
    {
        NowStatus.IncrementCommandIndex(Party.Self);
        var command = CopyStatus();
        command.Phase = phase;
        command.Respondent = respondent;
        SendCommand(command);
    }

    private void Announce()
    {
        if (_unplayedThemes.Count == 0)
            _unplayedThemes.AddRange(themes);
        NowStatus.Theme = _unplayedThemes.Draw(theme => theme == NowStatus.Theme);
        _unplayedThemes.Remove(NowStatus.Theme);
        NowStatus.TimerSecond = TimerExplain;
        NowStatus.HasSlipped = false;
        _isThemeOut = false;
        Enter(PhaseChangeQuestioner);
    }

    /// <summary>
    /// In either language, as the owner doesn't know the questioner's. Whoever guesses in a hurry types hiragana, or a plural: that is the theme, too.
    /// </summary>
    private bool ContainsTheme(string comment)
    {
        var katakana = string.Concat(comment.Select(static sign => sign is >= 'ぁ' and <= 'ゖ' ? (char)(sign + 'ァ' - 'ぁ') : sign));
        return NowStatus.Theme!.Split(" / ").Any(word => katakana.Contains(word, StringComparison.OrdinalIgnoreCase));
    }

    private void EndTurn(KatakanaKinshireiMember? respondent)
    {
        NowStatus.Respondent = respondent;
        if (respondent is not null)
        {
            respondent.Point++;
            NowStatus.GetCurrent()!.Point++;
        }
        Enter(PhaseDisplayResult);
    }

    private void NextQuestioner()
    {
        NowStatus.NextTurn(Party.OnStage);
        if (NowStatus.Round < MaxRound)
        {
            Announce();
            return;
        }
        NowStatus.Theme = null;
        NowStatus.TimerSecond = 0;
        NowStatus.Winner = NowStatus.GetHighestPointMember();
        Enter(PhaseDisplayWinner);
    }
}
