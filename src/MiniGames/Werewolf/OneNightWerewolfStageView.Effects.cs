/*
 * Plays the light, banners and sounds of a phase. PlayAsync first puts the walls into the state
 * from which the phase starts, then returns the task of its animation. The rules move on by their
 * own delays in Continue, not when these tasks end, so an animation made longer here needs a
 * longer delay there.
 */
using static Tesmira.MiniGames.OneNightWerewolf.OneNightWerewolfStatus;

namespace Tesmira.MiniGames.OneNightWerewolf;

// How the light and the banners change from phase to phase.
public sealed partial class OneNightWerewolfStageView
{
    protected override Task PlayAsync(CancellationToken cancel)
    {
        _background.Active = false;
        // The walls start where the animation expects them: PhaseMorning is still dark, as
        // DawnAsync lights it later, and PhaseEvening falls to Morning, from which it dissolves to
        // Afternoon.
        _walls.Show(
            Game.Phase switch
            {
                PhaseViewRole or PhaseSelectionByRole or PhaseMorning => Evening,
                PhaseVote or PhaseVoteResult => Afternoon,
                PhaseDisplayWinner when HaveWerewolvesWon => Evening,
                _ => Morning,
            }
        );
        return Game.Phase switch
        {
            PhaseNight => Task.WhenAll(DuskAsync(cancel), DarkenAsync(cancel), AnnounceNightAsync(cancel)),
            PhaseViewRole when Game.Me is { } me => TurnCardAsync(me.Role, cancel),
            PhaseMorning => DawnAsync(cancel),
            PhaseEvening => Task.WhenAll(_walls.DissolveAsync(Morning, Afternoon, 3), ShowMessageAsync("evening", 1.5f, 1, cancel)),
            PhaseVoteResult => ShowExileAsync(cancel),
            PhaseDisplayWinner => RevealAsync(cancel),
            _ => Task.CompletedTask,
        };
    }

    private Task ShowMessageAsync(string label, float fadeIn, float stay, CancellationToken cancel)
    {
        _messageText.Localize(label);
        return _message.FlashAsync(fadeIn, stay, 1, cancel);
    }

    private async Task DuskAsync(CancellationToken cancel)
    {
        // Cancelling ends this wait with an exception, so the second dissolve doesn't start.
        await _walls.DissolveAsync(Morning, Afternoon, 1).WaitAsync(cancel);
        await _walls.DissolveAsync(Afternoon, Evening, 1);
    }

    private Task DarkenAsync(CancellationToken cancel) => _background.FlashAsync(2, 1, 3, cancel);

    /// <summary>
    /// The two banners take 3 seconds each, within the 6.5 that the rules give the night.
    /// </summary>
    private async Task AnnounceNightAsync(CancellationToken cancel)
    {
        Sounds.PlayShared("turn");
        await Task.WhenAll(ShowMessageAsync("start", 0, 2, cancel), _message.DropAsync(-7.5f, 2, Ease.Linear, cancel));
        Sounds.PlayShared("night");
        await ShowMessageAsync("night_1", 1, 1, cancel);
    }

    private Task TurnCardAsync(OneNightWerewolfRole role, CancellationToken cancel)
    {
        _roleCard.Show(role);
        Turn(180);
        return Tween.Value(180, 0, 2, Turn).BoundTo(this).Finished(cancel);

        // The width is the cosine's absolute value: half at 120 degrees with the back showing,
        // zero at 90, half again at 60 with the face. The sides swap at 90, where the card is too
        // thin for the change to be seen.
        void Turn(float angle)
        {
            _roleCardsRoot.LocalScale = new Vector3(MathF.Abs(MathF.Cos(float.DegreesToRadians(angle))), 1, 1);
            _cardBack.Active = angle >= 90;
            _roleCard.Owner.Active = angle < 90;
        }
    }

    private async Task DawnAsync(CancellationToken cancel)
    {
        await _background.FadeAsync(0, 1, 1, cancel);
        // Changed while the background covers the walls, so the jump from night to day isn't
        // visible.
        _walls.Show(Morning);
        Sounds.PlayShared("morning");
        await ShowMessageAsync("morning", 1, 0.5f, cancel);
        await _background.FadeAsync(1, 0, 1, cancel);
    }

    private async Task ShowExileAsync(CancellationToken cancel)
    {
        await _resultRoot.FlashAsync(2, 1, 2, cancel);
        await App.Frame.Delay(0.5f, cancel);
        Sounds.PlayShared("night");
        await Task.WhenAll(
            _walls.DissolveAsync(Afternoon, Evening, 2),
            ShowMessageAsync("night_2", 2, 1, cancel),
            _background.FadeAsync(0, 1, 2, cancel)
        );
    }

    private async Task RevealAsync(CancellationToken cancel)
    {
        Sounds.PlayShared("win");
        await _background.FadeAsync(1, 0, 1, cancel);
        string?[] winners = [.. (Status.Winners ?? []).Select(static winner => winner.PumloId)];
        ReactAsync(winners).Forget();
        // Nobody wins when there was no werewolf and a villager was exiled; the list is then
        // empty.
        if (winners.Length > 0)
            _props.Celebrate(winners, cancel);
        await Frame.OfferToOwnerAsync(_resetButton, TimerRestart, cancel);
    }
}
