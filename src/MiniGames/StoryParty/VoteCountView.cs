/*
 * Shows the tally of a vote and a title whose dots move while voting is open. Show takes over each
 * status, while a timer redraws the title every second in between.
 */
namespace Tesmira.MiniGames.ZoreDuzavuzade;

/// <summary>The good and the bad votes, as numbers and as two bars.</summary>
public sealed class VoteCountView : Component
{
    [Authored]
    private readonly TextGraphic _voteCountText;

    [Authored]
    private readonly TextGraphic _titleText;

    [Authored]
    private readonly SceneObject _voteGoodGraph;

    [Authored]
    private readonly SceneObject _voteBadGraph;

    private bool _isVoting;
    private int _dots;

    public void Show(ZoreDuzavuzadeStatus status)
    {
        var good = status.GoodVoteCount;
        var all = status.GoodVoteCount + status.BadVoteCount;
        _voteCountText.Text = $"{good}:{status.BadVoteCount}";
        _isVoting = status.Phase == ZoreDuzavuzadeStatus.PhaseVote;
        // Without votes both bars get half, set without animation. With 3 good and 1 bad they get
        // 0.75 and 0.25; the cast avoids integer division.
        var share = all == 0 ? 0.5f : (float)good / all;
        Stretch(_voteGoodGraph, share);
        Stretch(_voteBadGraph, 1 - share);
        ShowTitle();

        void Stretch(SceneObject bar, float part)
        {
            // A new status may come within the 0.25 seconds of the last stretch.
            bar.KillTweens();
            bar.ScaleTo(new Vector3(part, 1, 1), all == 0 ? 0 : 0.25f).With(Ease.Linear);
        }
    }

    protected override void OnCreate() =>
        Observable.Interval(TimeSpan.FromSeconds(1)).Do(_ => _dots = (_dots + 1) % 4).Subscribe(_ => ShowTitle()).AddTo(this);

    /// <summary>
    /// Padding to three characters keeps the text's length the same for 0 to 3 dots.
    /// </summary>
    private void ShowTitle() =>
        _titleText.Text = _isVoting ? GameLocalizer.GetString("voting") + new string('.', _dots).PadRight(3) : GameLocalizer.GetString("vote_result");
}
