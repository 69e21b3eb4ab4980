using System.Text.RegularExpressions;
using static Tesmira.MiniGames.KatakanaKinshirei.KatakanaKinshireiStatus;

namespace Tesmira.MiniGames.KatakanaKinshirei;

/// <summary>In turn, one player explains a loanword without using any, and picks who has guessed it. Both get a point.</summary>
public sealed partial class KatakanaKinshireiRules(Party party, IReadOnlyList<string> themes)
    : PartyGame<KatakanaKinshireiStatus, KatakanaKinshireiStatus>(party)
{
    public const float WinnerSeconds = 30;
    private const float AnnouncementSeconds = 2.5f;
    private const float ResultSeconds = 5;
    private const float AbsenceTimeoutAtStartSeconds = 10;
    private const float AbsenceTimeoutSeconds = 30;
    private const int MinPartLength = 4;
    private const int MinStemLength = 6;

    /// <summary>No theme comes a second time before all have been played.</summary>
    private readonly List<string> _unplayedThemes = [];

    /// <summary>What the others have written in this turn. The questioner may well repeat it.</summary>
    private string _guesses = "";

    public override string? TurnOf => CountsDown ? NowStatus.GetCurrentQuestionerPumloId() : null;
    public override string? Speaker => Phase is >= PhaseChangeQuestioner and <= PhaseDisplayResult ? NowStatus.GetCurrentQuestionerPumloId() : null;
    public bool IsQuestioner => NowStatus.GetCurrentQuestionerPumloId() == Party.Self && Party.OnStage.Contains(Party.Self);

    /// <summary>Also those who guess go on while the questioner picks who was right.</summary>
    public override bool IsDiscussion => Phase == PhaseInExplanation || (Phase == PhaseSelectingCorrectAnswer && !IsQuestioner);

    public override bool IsOver => Phase == PhaseDisplayWinner;

    protected override bool RepeatsPhase => Phase is PhaseInExplanation or PhaseSelectingCorrectAnswer;

    /// <summary>Called when somebody has guessed the word. The questioner then picks who it was.</summary>
    public void SelectUser() => Send(PhaseSelectingCorrectAnswer, null);

    /// <summary>Called when the questioner finds that nobody has guessed it after all.</summary>
    public void GoOnExplaining() => Send(PhaseInExplanation, null);

    public void SelectCorrectAnswer(string pumloId) => Send(PhaseDisplayResult, NowStatus.GetMemberByPumloId(pumloId));

    public void Pass() => Send(PhaseDisplayResult, null);

    /// <summary>A questioner who writes the theme, or a part of it, loses the turn. On the owner's device only.</summary>
    public void Judge(string author, string comment)
    {
        if (!Party.IsOwner || !CountsDown)
            return;
        comment = InKatakana(comment);
        if (author != NowStatus.GetCurrentQuestionerPumloId())
            _guesses += $"{comment}\n";
        else if (
            Phase == PhaseInExplanation
            && !HasTheme(_guesses)
            && (HasTheme(comment) || PartsOfTheme(comment).Any(part => !_guesses.Contains(part, StringComparison.OrdinalIgnoreCase)))
        )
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
        if (command.Phase is PhaseSelectingCorrectAnswer or PhaseInExplanation)
            Enter(command.Phase);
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
        _guesses = "";
        Enter(PhaseChangeQuestioner);
    }

    /// <summary>In any language, as the owner's device knows only its own user's.</summary>
    private bool HasTheme(string comment) => NowStatus.Theme!.InAllLanguages().Any(theme => HasWord(comment, theme));

    /// <summary>
    /// Also with an ending, such as "Gitarren", but a short one only in the plural: "donate" has the Malay donut in it, and "life" the lift.
    /// </summary>
    private static bool HasWord(string comment, string word)
    {
        // Scripts that don't separate words have neither capitals nor small letters.
        const string letter = @"[\p{Lu}\p{Ll}]";
        var end = word.Length < MinStemLength ? $"s?(?!{letter})" : "";
        return Regex.IsMatch(comment, $"(?<!{letter}){Regex.Escape(word)}{end}", RegexOptions.IgnoreCase | RegexOptions.CultureInvariant);
    }

    /// <summary>Each word of the comment that is a part of the English theme.</summary>
    private IEnumerable<string> PartsOfTheme(string comment)
    {
        var words = NowStatus.Theme!.Split(" / ")[^1].Split(' ');
        return EnglishWord().Matches(comment).Select(static word => word.Value).Where(part => words.Any(word => IsPart(part, word)));
    }

    /// <summary>Whoever guesses in a hurry types hiragana.</summary>
    private static string InKatakana(string comment) =>
        string.Concat(comment.Select(static sign => sign is >= 'ぁ' and <= 'ゖ' ? (char)(sign + 'ァ' - 'ぁ') : sign));

    /// <summary>"Corn" is a part of "Popcorn", but nobody means "the" as one of "Theater".</summary>
    private static bool IsPart(string part, string word) =>
        part.Equals(word, StringComparison.OrdinalIgnoreCase)
        || (
            part.Length >= MinPartLength
            && (word.StartsWith(part, StringComparison.OrdinalIgnoreCase) || word.EndsWith(part, StringComparison.OrdinalIgnoreCase))
        );

    [GeneratedRegex("[a-z]+", RegexOptions.IgnoreCase)]
    private static partial Regex EnglishWord();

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
