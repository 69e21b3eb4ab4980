/*
 * Starts or ends avatar animations for callers that do not wait for them, either one base
 * animation with a callback or a list taken item by item in its order, with null items passed on
 * rather than filtered out.
 */
namespace Tesmira.Avatars;

public static class AvatarAnimationExtensions
{
    extension(AvatarAnimation avatarAnimation)
    {
        /// <summary>Plays a base animation and calls back at its end, unless it fails.</summary>
        public void StartBaseAnimation(int id, Action? callback)
        {
            PlayAsync().Forget();

            // A value returned by the awaited call is ignored, so only an exception or a
            // cancellation keeps the callback from running.
            async Task PlayAsync()
            {
                await avatarAnimation.StartBaseAnimationAsync(id);
                callback?.Invoke();
            }
        }

        public void StartGestureAnimations(IEnumerable<AnimationParameter?> animations)
        {
            foreach (var animation in animations)
                avatarAnimation.StartGestureEmoteAnimation(animation);
        }

        public void StartGameAnimations(IEnumerable<AnimationParameter?> animations)
        {
            foreach (var animation in animations)
                avatarAnimation.StartGameAnimation(animation);
        }

        public void EndPlayingGameAnimations(IEnumerable<AnimationParameter?> animations)
        {
            foreach (var animation in animations)
                avatarAnimation.EndPlayingGameAnimation(animation);
        }
    }
}
