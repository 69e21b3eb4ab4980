/*
 * Stages the opening of a phase with sounds, walls, props and animated boards. PlayAsync first
 * undoes what an earlier phase left on the answers, then sets the walls and props, and finally
 * returns the task of the phase's own animation. The reveal and stage-clear sequences call
 * DrawCounters themselves, because Draw holds the lives and the count back during
 * PhaseConfirmAnswer and PhaseStageClear. Their order of awaits therefore decides when players see
 * the result.
 */
using static Tesmira.MiniGames.ZireZarudi.GameStatus;

namespace Tesmira.MiniGames.ZireZarudi;

// What plays when a phase begins.
public sealed partial class GameStageView
{
    private const float TransitionBackgroundDuration = 3;
    private const float NextStageButtonDelay = 4;
    private const float RestartButtonDelay = 30;

    protected override Task PlayAsync(CancellationToken cancel)
    {
        var phase = Game.Phase;
        var stage = Status.StageCount;
        // Both reveals leave the root transparent, and RevealAsync also fades one answer out and
        // moves the other, so this must be undone before the answers are shown again.
        _answerButtonsRoot.Require<CanvasGroup>().Alpha = 1;
        _answers.ForEach(static answer => answer.Reset());
        // The fireworks loop until Stop cancels their token. They outlast the phase that started
        // them and end here, at the map or a new game.
        if (phase is PartyStatus.PhaseBeforeStart or PhaseGuide or PhaseMapAnimation)
            _props.Stop();
        // The stage condition applies to both phases. Stage 0 has no wall before it to dissolve
        // from, so it takes the other branch and shows wall 0 directly.
        if (phase is PhaseStageStart or PhaseGameClear && stage > 0)
            _walls.DissolveAsync(stage - 1, stage, TransitionBackgroundDuration).Forget();
        else
            // The goal's wall is only shown when the game is cleared, and behind the map is the stage that the players are leaving.
            _walls.Show(
                phase == PhaseMapAnimation ? stage - 1
                : phase < PhaseGameClear ? Math.Min(stage, StageMax - 1)
                : stage
            );
        if (phase == PhaseGameClear)
            _props.ClearGame(Party.OnStage);
        if (phase is PhaseStageStart or PhaseGameFinish)
            Sounds.PlayShared(phase == PhaseStageStart ? "turn" : "wrong");
        else if (phase is PhaseStageClear or PhaseGameClear)
        {
            Sounds.PlayShared("win");
            ReactAsync(Party.OnStage).Forget();
        }
        _stageName.Text = $"{StageTitle(stage)}\n{Text($"stage_{stage}")}";
        // Fades given Lifetime aren't stopped by cancel, so cutting the phase short doesn't leave
        // those boards half transparent. The next-stage button is offered on stages 0 to 3 but not
        // on 4, the final one.
        return phase switch
        {
            PhaseGuide => _boardGuide.FlashAsync(0.5f, 4, 0.5f, cancel),
            PhaseStageStart => _stageBoard.FlashAsync(0.5f, 2.5f, 0.5f, cancel),
            PhaseSelectAnswer => Task.WhenAll(_questionBoard.FadeAsync(0, 1, 0.5f, Lifetime), _answerButtonsRoot.FadeAsync(0, 1, 0.5f, Lifetime)),
            PhaseConfirmAnswer => Status.SelectedAnswerIndex >= 0 ? RevealAsync(Status.SelectedAnswerIndex, cancel) : RevealNoAnswerAsync(cancel),
            PhaseStageClear => Task.WhenAll(
                ClearStageAsync(cancel),
                stage < StageMax - 1 ? Frame.OfferToOwnerAsync(_nextStageButton, NextStageButtonDelay, cancel) : Task.CompletedTask
            ),
            PhaseMapAnimation => _mapView.PlayAnimationAsync(
                stage - 1,
                stage,
                [.. Status.GetPlayerIds().Where(Party.IsPresent).Select(id => Roster[id])],
                cancel
            ),
            PhaseGameClear => Task.WhenAll(_board.FadeAsync(0, 1, 0.3f, Lifetime), _board.DropAsync(10, 0.3f, Ease.OutBack, cancel)),
            PhaseGameFinish => _board.FadeAsync(0, 1, 0.5f, Lifetime),
            PhaseDisplayScore or PhaseGameFailure => OfferReplayAsync(cancel),
            _ => Task.CompletedTask,
        };
    }

    private async Task OfferReplayAsync(CancellationToken cancel)
    {
        await Frame.CountDownToReplayAsync(RestartButtonDelay, cancel);
        await Frame.OfferToOwnerAsync(_replayButton, 0, cancel);
    }

    private async Task RevealAsync(int chosen, CancellationToken cancel)
    {
        // Needs chosen to be 0 or 1: the other answer is found as 1 - chosen, so 0 fades out
        // answer 1.
        var answer = _answers[chosen];
        var isRight = Status.IsCorrect;
        await _answers[1 - chosen].Owner.FadeAsync(1, 0, 0.3f, cancel);
        await answer.Owner.Rect.MoveTo(answer.Owner.Rect.Position with { X = 0 }, 0.5f).Finished(cancel);
        await App.Frame.Delay(1, cancel);
        Sounds.PlayShared(isRight ? "right" : "wrong");
        ReactAsync(isRight ? Party.OnStage : []).Forget();
        // Disposed when the method ends, also by cancellation, so the stamp stays through the
        // final fade and doesn't linger after it.
        using var stamp = (isRight ? _correctAnswerStamp : _incorrectAnswerStamp).ShowUntilDisposed();
        await answer.Mark(isRight).Finished(cancel);
        // A right answer lowers the remaining count as soon as its mark has landed; after a wrong
        // one, the counters wait another second.
        if (isRight)
            DrawCounters();
        await App.Frame.Delay(1, cancel);
        DrawCounters();
        await _answerButtonsRoot.FadeAsync(1, 0, 0.5f, cancel);
    }

    private async Task RevealNoAnswerAsync(CancellationToken cancel)
    {
        await App.Frame.Delay(1, cancel);
        Sounds.PlayShared("wrong");
        ReactAsync([]).Forget();
        // After a time-out there is no chosen answer to judge, so both are marked, each by
        // comparing its text with the correct one. AnswerString must be set by now.
        foreach (var (index, answer) in _answers.Index())
            answer.Mark(Game.Questions.IsCorrect(Status.QuestionId, Status.AnswerString![index]));
        await App.Frame.Delay(1, cancel);
        DrawCounters();
        await App.Frame.Delay(1, cancel);
        await _answerButtonsRoot.FadeAsync(1, 0, 0.3f, cancel);
    }

    private async Task ClearStageAsync(CancellationToken cancel)
    {
        // An earlier perfect stage may have left the icon on.
        _perfectIcon.Active = false;
        _props.ClearStage(Status.IsPerfect(), Party.OnStage);
        _stageClearBoard.FadeAsync(0, 1, 0.5f, Lifetime).Forget();
        await App.Frame.Delay(0.2f, cancel);
        await _stageClearBoard.Punch(0.1f, 0.2f, swings: 1).Finished(cancel);
        if (!Status.IsPerfect())
            return;
        await _perfectIcon.AppearAsync(0.5f, cancel);
        await _perfectIcon.Punch(0.3f, 0.4f).Finished(cancel);
        await App.Frame.Delay(0.5f, cancel);
        // Draw doesn't refresh the lives in this phase, so a life count that has changed shows
        // only now, after the icon.
        DrawCounters();
    }
}
