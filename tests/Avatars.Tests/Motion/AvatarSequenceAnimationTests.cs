/*
 * Checks that AvatarSequenceAnimation plays its entries one after another through AvatarAnimation,
 * holds at a looping step until BreakLoop, and can be stopped midway. The dance is a bow followed
 * by a nested sequence of a spin and an end, built with Dance and Step, and the test follows it by
 * letting time pass.
 */
using Engine;

namespace Tesmira.Avatars;

public class AvatarSequenceAnimationTests
{
    [Fact]
    public void Steps_play_in_order_and_a_loop_repeats_until_it_is_ended()
    {
        using var avatar = new TestAvatar();
        using var animation = new AvatarAnimation(avatar.Animator, Original.F001, avatar.Pose);
        using var sequence = new AvatarSequenceAnimation(animation);
        // Bow and end have the same length and layer but are separate parameters, so
        // IsPlayingAnimation can tell them apart.
        var bow = Make(0.5f);
        var spin = Make(0.5f, isLoop: true);
        var end = Make(0.5f);
        var dance = Dance(Step(bow), new AvatarSequenceAnimationParameterEntry { SequenceAnimation = Dance(Step(spin), Step(end)) });

        var play = sequence.PlayAsync(dance, enableLoop: true);
        avatar.Seconds(0.4f);
        Assert.True(animation.IsPlayingAnimation(bow));
        // Three steps of 0.5 seconds would be over after 1.5, so a spin that still plays at 3.4 is
        // held by its loop.
        avatar.Seconds(3);
        Assert.True(animation.IsPlayingAnimation(spin) && sequence.IsPlayingLoopAnimation);
        sequence.BreakLoop();
        avatar.Seconds(0.1f);
        Assert.True(animation.IsPlayingAnimation(end));
        avatar.Seconds(0.6f);
        Assert.True(play.IsCompletedSuccessfully && !sequence.IsPlayingOn(AvatarAnimationLayer.WrappedBase) && !sequence.IsPlayingLoopAnimation);

        play = sequence.PlayAsync(dance, enableLoop: false);
        avatar.Seconds(0.1f);
        // Stop empties the layer at once, while the task is given a further second to complete.
        sequence.Stop();
        Assert.False(sequence.IsPlayingOn(AvatarAnimationLayer.WrappedBase) || animation.IsPlayingAnimation(AvatarAnimationLayer.WrappedBase));
        avatar.Seconds(1);
        Assert.True(play.IsCompletedSuccessfully);

        static AnimationParameter Make(float seconds, bool isLoop = false) => TestAvatar.Animation(AvatarAnimationLayer.WrappedBase, seconds, isLoop);
    }

    private static AvatarSequenceAnimationParameter Dance(params AvatarSequenceAnimationParameterEntry[] entries) => new() { Entries = [.. entries] };

    private static AvatarSequenceAnimationParameterEntry Step(params AnimationParameter[] animations) =>
        new()
        {
            Animations = new AvatarAnimationParameterBundle
            {
                IsSeries = true,
                WaitFinish = true,
                Animations = [.. animations],
            },
        };
}
