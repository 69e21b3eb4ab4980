namespace Tesmira.Avatars;

public static class AvatarAnimationExtensions
{
    extension(AvatarAnimation avatarAnimation)
    {
        public void StartGestureAnimations(IEnumerable<AnimationParameter?> animations)
        {
            foreach (var animation in animations)
                avatarAnimation.StartGestureEmoteAnimation(animation);
        }

        public void EndPlayingGameAnimations(IEnumerable<AnimationParameter?> animations)
        {
            foreach (var animation in animations)
                avatarAnimation.EndPlayingGameAnimation(animation);
        }
    }
}
