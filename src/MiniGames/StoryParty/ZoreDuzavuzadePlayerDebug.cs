/*
 * Builds a row of End, Good and Bad buttons in OnCreate and aims them at the member whose index
 * UpdateStatus stored last. A click goes through Act, which looks up the running game and that
 * member, then hands the input to ActFor under the member's id.
 */
using static Tesmira.MiniGames.ZoreDuzavuzade.ZoreDuzavuzadeInput;

namespace Tesmira.MiniGames.ZoreDuzavuzade;

/// <summary>For a developer who owns the live: a row of buttons that end the answer or vote for one player. Any layout can hold it.</summary>
public sealed class ZoreDuzavuzadePlayerDebug : Component
{
    [Authored]
    private int _memberIndex = -1;

    [Inject]
    private readonly MultiGameService _multiGameService;

    private TextGraphic? _titleText;

    /// <summary>
    /// Needs OnCreate to have run, because _titleText is set there.
    /// </summary>
    public void UpdateStatus(int index, ZoreDuzavuzadeStatus status)
    {
        _memberIndex = index;
        _titleText!.Text = $"プレイヤー{index}{(status.Members?.ElementAtOrDefault(index) is { IsAnswer: true } ? "(回答者)" : "")}";
    }

    protected override void OnCreate()
    {
        var row = Owner.AddRow();
        _titleText = row.AddText("TitleText");
        row.AddButton("EndAnswerButton", "End", () => Act(InputEndAnswer, false));
        row.AddButton("VoteGoodButton", "Good", () => Act(InputVote, true));
        row.AddButton("VoteBadButton", "Bad", () => Act(InputVote, false));
    }

    private void Act(int inputType, bool vote)
    {
        // Without a running game of this kind, or with an index that has no member, such as the
        // initial -1, a click does nothing.
        if (
            _multiGameService.MultiGameManager is ZoreDuzavuzadeManager { Game: { } game }
            && game.NowStatus.Members?.ElementAtOrDefault(_memberIndex) is { } member
        )
            game.ActFor(new(inputType, member.PumloId, [], vote));
    }
}
