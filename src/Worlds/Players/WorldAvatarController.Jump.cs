namespace Tesmira.Worlds;

// Jumping: the leap, and the motion of its three phases.
public sealed partial class WorldAvatarController
{
    private const float JumpImpulse = 4;

    /// <summary>An avatar that is still on the ground this long after the entry animation hasn't taken off.</summary>
    private const float EntryGraceSeconds = 0.1f;

    /// <summary>The next gait takes over before the landing ends, so that no idle pose shows between them.</summary>
    private const float ExitShorteningSeconds = 0.06f;

    private CancellationTokenSource? _jumpMotion;

    public bool CanJump => !IsPlayingRidableMotion && (_player.EnableInfiniteJump || _player.IsGrounded());

    public bool IsPlayingJumpAnimation => _jumpMotion is not null;

    public void Jump()
    {
        CancelJumpMotion();
        if (IsSender)
            _commandManager.Jump(_syncQueue.SyncTime);
        _player.Leap(JumpImpulse);
        var phases = SquaredSpeed < Stopped ? WorldAnimatorController.JumpParameter : WorldAnimatorController.JumpRunParameter;
        if (phases == null || _moderator.Controller.Animation is not { } animation)
            return;
        _moderator.Controller.SequenceAnimation!.Stop();
        PlayJumpMotionAsync(animation, phases, CancellationTokenSourceHelper.Recreate(ref _jumpMotion)).Forget();
    }

    private void CancelJumpMotion() => CancellationTokenSourceHelper.SafeRelease(ref _jumpMotion);

    private async Task PlayJumpMotionAsync(AvatarAnimation animation, WorldPhaseAnimation phases, CancellationToken cancel)
    {
        if (await App.Frame.Until(() => !_player.IsGrounded(), Play(phases.EntryAnimation) + EntryGraceSeconds, cancel))
        {
            Play(phases.LoopAnimation);
            await App.Frame.Until(_player.IsGrounded, cancel);
        }
        await App.Frame.Delay(Math.Max(0, Play(phases.ExitAnimation) - ExitShorteningSeconds), cancel);
        CancelJumpMotion();

        float Play(AnimationParameter? phase)
        {
            animation.StartGameAnimation(phase);
            return phase == null ? 0 : animation.EstimateDuration(phase);
        }
    }
}
