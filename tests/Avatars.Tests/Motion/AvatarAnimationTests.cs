/*
 * Pins down which avatar animation may play over which, how those playing share the body, and how
 * they start, blend, end and report. The first two tests put entries into an AnimationMap and ask
 * AvatarAnimationRule directly, without an avatar. The others build a TestAvatar, hand its
 * Animator and Pose to AvatarAnimation, start animations and let time pass with Seconds or Finish.
 * They read the outcome from tasks, events, bones and the tracking mask, so the order of starts,
 * waits and assertions is part of each case.
 */
using System.Numerics;
using Engine;
using R3;
using static Tesmira.Avatars.AvatarAnimationLayer;
using State = Tesmira.Avatars.AvatarAnimationState;

namespace Tesmira.Avatars;

public class AvatarAnimationTests
{
    /// <summary>
    /// A row gives what is playing, then what is asked for, then the answer. On UpperBody a gift
    /// turns a gesture away, while a gesture makes way for a gift. A gesture on UpperBody holds
    /// back even a gift on RightArm, yet a gesture on RightArm lets one on UpperBody start.
    /// </summary>
    [Theory]
    [InlineData(UpperBody, State.GiftOrBase, UpperBody, State.Gesture, false)]
    [InlineData(UpperBody, State.Gesture, UpperBody, State.GiftOrBase, true)]
    [InlineData(UpperBody, State.Gesture, RightArm, State.GiftOrBase, false)]
    [InlineData(RightArm, State.Gesture, UpperBody, State.Gesture, true)]
    [InlineData(RightArm, State.GiftOrBase, UpperBody, State.Gesture, false)]
    [InlineData(WrappedBase, State.GiftOrBase, FullBody, State.Gesture, true)]
    [InlineData(Base, State.Gesture, LeftArm, State.GiftOrBase, false)]
    [InlineData(LeftArm, State.Gesture, Base, State.GiftOrBase, true)]
    [InlineData(LeftArm, State.Gesture, RightArm, State.IdleOrStandby, false)]
    public void Layers_and_states_decide_which_animation_may_play(
        AvatarAnimationLayer playing,
        AvatarAnimationState playingState,
        AvatarAnimationLayer layer,
        AvatarAnimationState state,
        bool expected
    )
    {
        var map = new AnimationMap();
        map.Add(playingState, new AnimationParameter { TargetLayer = playing });
        Assert.Equal(expected, AvatarAnimationRule.CanPlay(map, state, layer));
    }

    [Fact]
    public void Only_the_topmost_layers_show_and_tracking_moves_the_rest()
    {
        var map = new AnimationMap();
        foreach (var layer in new[] { LeftArm, UpperBody, WrappedBase })
            map.Add(State.Gesture, new AnimationParameter { TargetLayer = layer });
        var weights = new Dictionary<AvatarAnimationLayer, float>();
        // LeftArm is in the map as well but must not reach a weight of 1 while UpperBody plays;
        // WrappedBase keeps its weight beside UpperBody.
        AvatarAnimationRule.FillLayerWeights(map, weights);
        Assert.Equal([UpperBody, WrappedBase], weights.Where(weight => weight.Value == 1).Select(weight => weight.Key));

        // The rule asks the function for the animation on a layer. With nothing playing, tracking
        // moves the whole body; an arm layer in use takes the arms out; an animation that
        // overrides the mode decides for itself.
        Assert.Equal(ApplyTrackingMask.FullBody, AvatarAnimationRule.GetApplyTrackingMask(_ => null));
        Assert.Equal(
            ApplyTrackingMask.ArmExclude,
            AvatarAnimationRule.GetApplyTrackingMask(layer => layer == RightArm ? new AnimationParameter() : null)
        );
        var own = new AnimationParameter { OverrideApplyTrackingMode = true, ApplyTrackingMode = ApplyTrackingMode.ArmHeadNeckExclude };
        Assert.Equal(ApplyTrackingMask.ArmHeadNeckExclude, AvatarAnimationRule.GetApplyTrackingMask(layer => layer == WrappedBase ? own : null));
    }

    [Fact]
    public void A_gift_interrupts_a_gesture_blends_in_and_ends_by_itself()
    {
        using var avatar = new TestAvatar();
        using var animation = new AvatarAnimation(avatar.Animator, Original.F001, avatar.Pose);
        var events = new List<string>();
        animation.OnPlayStarted.Subscribe(play => events.Add($"{play.State} starts"));
        animation.OnPlayFinished.Subscribe(play => events.Add($"{play.State} ends"));
        avatar.Seconds(3); // the layer rests for longer than the animation takes
        var wave = TestAvatar.Animation(UpperBody);
        var bow = TestAvatar.Animation(UpperBody, seconds: 0.5f);

        var gesture = animation.StartGestureAnimationAsync(wave, AvatarAnimationAdditionalParameter.Transition);
        // The controller blends for 0.2 seconds, so 0.1 lands inside the blend. After 0.4 in all,
        // the clip alone sets the hips.
        avatar.Seconds(0.1f);
        Assert.InRange(avatar.Bone("Hips").LocalPosition.Y, 1, 1.8f); // half way from 0.8 to 2
        Assert.Equal(ApplyTrackingMask.ArmExclude, avatar.Pose.TrackingMask);
        avatar.Seconds(0.3f);
        Assert.Equal(2, avatar.Bone("Hips").LocalPosition.Y, 0.001f);

        var gift = animation.StartGiftAnimationAsync(bow);
        Assert.Equal(PlayResult.Interrupted, avatar.Finish(gesture));
        Assert.True(animation.IsPlayingAnimation(bow));
        // A gesture that is refused completes with NotStarted and raises neither event, which the
        // list at the end confirms.
        Assert.Equal(PlayResult.NotStarted, avatar.Finish(animation.StartGestureAnimationAsync(wave, AvatarAnimationAdditionalParameter.Default)));
        avatar.Seconds(0.6f);
        Assert.True(gift.IsCompletedSuccessfully);
        Assert.False(animation.IsPlayingAnimation(UpperBody));
        Assert.Equal(ApplyTrackingMask.FullBody, avatar.Pose.TrackingMask);
        Assert.Equal(["Gesture starts", "Gesture ends", "GiftOrBase starts", "GiftOrBase ends"], events);
    }

    [Theory]
    [InlineData(true, false)]
    [InlineData(true, true)]
    [InlineData(false, true)]
    public void Reversed_animations_end_after_their_length_and_repeating_ones_never(bool isReverse, bool isLoop)
    {
        using var avatar = new TestAvatar();
        using var animation = new AvatarAnimation(avatar.Animator, Original.F001, avatar.Pose);
        var spin = TestAvatar.Animation(WrappedBase, isLoop: isLoop, isReverse: isReverse);
        // With the timeout off, the task of a loop is complete as soon as it has started, while
        // that of a single run stays open until the end.
        var play = animation.StartGameAnimationAsync(spin, AvatarAnimationAdditionalParameter.Transition with { EnableTimeout = false });
        Assert.Equal(isLoop, play.IsCompleted);
        Assert.Equal(PlayResult.NotStarted, avatar.Finish(animation.StartGameAnimationAsync(spin)));
        // The clip lasts 1 second: at 0.8 both kinds still play, at 1.3 the single run is over and
        // the loop goes on until it is ended by hand.
        avatar.Seconds(0.8f);
        Assert.True(animation.IsPlayingAnimation(spin));
        avatar.Seconds(0.5f);
        Assert.Equal(isLoop, animation.IsPlayingAnimation(spin));
        Assert.Equal(PlayResult.Succeeded, avatar.Finish(play));
        animation.EndPlayingGameAnimations();
        Assert.False(animation.IsPlayingAnimation(spin));
    }

    [Fact]
    public void The_avatar_moves_along_its_line_and_jumps_to_the_end_when_stopped()
    {
        using var avatar = new TestAvatar();
        using var animation = new AvatarAnimation(avatar.Animator, Original.F001, avatar.Pose);
        var enter = new AnimationParameter
        {
            TargetLayer = Base,
            IsRootTween = true,
            RootTweenController = new TweenController
            {
                StartPos = new Vector3(1, 0, 0),
                EndPos = new Vector3(3, 0, 0),
                Time = 2,
                Target = TweenTarget.Parent,
            },
        };
        var play = animation.StartBaseAnimationAsync(4, enter);
        avatar.Seconds(1);
        // The tween's target is the parent, so the movement is read from the object that
        // TestAvatar puts above the root.
        Assert.InRange(avatar.Root.Parent!.LocalPosition.X, 1.1f, 2.9f);
        Assert.True(animation.IsPlayingBaseAnimation);
        // Ending early puts the parent at EndPos at once, although 1 of the 2 seconds was still to
        // come.
        animation.EndBaseAnimation();
        Assert.Equal(3, avatar.Root.Parent!.LocalPosition.X);
        Assert.False(animation.IsPlayingBaseAnimation);
        avatar.Seconds(3);
        Assert.True(play.IsCompleted);
    }

    [Fact]
    public void The_controller_can_be_replaced_for_a_while_and_an_animation_can_be_paused_at_a_frame()
    {
        using var avatar = new TestAvatar();
        using var animation = new AvatarAnimation(avatar.Animator, Original.F001, avatar.Pose);
        var dance = TestAvatar.Animation(FullBody, isLoop: true);
        animation.StartGiftAnimation(dance);
        avatar.Seconds(0.2f);
        // While the copy is in place the dance does not reach the hips, so the zero set by hand
        // stays. Restoring brings the dance back without a new start.
        animation.SetRuntimeAnimatorController(App.Assets.Load<AnimatorController>("Controller")!.Copy());
        avatar.Bone("Hips").LocalPosition = Vector3.Zero;
        avatar.Seconds(0.1f);
        Assert.Equal(0, avatar.Bone("Hips").LocalPosition.Y);
        animation.RestoreDefaultRuntimeAnimatorController();
        avatar.Seconds(0.1f);
        Assert.Equal(2, avatar.Bone("Hips").LocalPosition.Y);

        animation.Clear();
        var still = TestAvatar.Animation(FullBody, seconds: 2);
        animation.PauseAtSpecifiedFrameAsync(still, frame: 30).Forget();
        avatar.Seconds(3);
        // Frame 30 is half of a 2 second clip at 30 frames a second, hence 0.5, and it is still
        // held after 3 seconds.
        Assert.Equal(0.5f, avatar.Root.Require<Animator>().State(avatar.Root.Require<Animator>().LayerIndex("FullBody")).NormalizedTime);
        Assert.True(animation.IsPlayingAnimation(still));
    }
}
