/*
 * Drives an AnimatorMachine through a controller of two layers and checks states, blending, time,
 * clip replacement and events. Each test sets clips on an AnimatorOverride, makes a machine from
 * it, changes parameters or plays a state, and moves time on with Advance. Show then lets the
 * machine fill the shared pose and reads one number each for arm and leg. The last test only reads
 * faulty rules and needs no machine.
 */
using System.Xml.Linq;

namespace Engine.Tests;

public class AnimatorMachineTests
{
    /// <summary>
    /// The transition to Gesture names no "from" and needs both conditions at once. Gesture leaves
    /// for Idle by itself after one run, while Spin plays the same clip at a fixed speed and has no
    /// such way out.
    /// </summary>
    private const string Rules = """
        <AnimatorController>
          <Int name="Arm" />  <Trigger name="Wave" />  <Float name="Speed" value="1" />
          <Layer name="Base">
            <State name="Standby" clip="BaseStandby" />
          </Layer>
          <Layer name="Arm" mask="LeftArm">
            <State name="Idle" clip="ArmIdle" />  <State name="Gesture" clip="ArmGesture" speed="Speed" />  <State name="Spin" clip="ArmGesture" />
            <Transition to="Gesture" when="Arm = 1, Wave" seconds="0.5" />  <Transition from="Gesture" to="Idle" after="1" />
          </Layer>
        </AnimatorController>
        """;

    private readonly Slots _slots = new();
    /// <summary>
    /// The controller has no clips of its own, so a state moves something only once a test has
    /// called SetClip. xUnit makes a new instance for each test, so these clips do not reach the
    /// next one.
    /// </summary>
    private readonly AnimatorOverride _controller = new(
        new AnimatorController(AnimatorRules.Read(XElement.Parse(Rules)), new Dictionary<string, AnimationClip>())
    );

    [Fact]
    public void A_transition_consumes_its_trigger_and_blends_over_the_layer_below()
    {
        _controller.SetClip("BaseStandby", Clip(("Arm", 0, 0), ("Leg", 5, 5)));
        _controller.SetClip("ArmGesture", Clip(("Arm", 8, 8), ("Leg", 9, 9)));
        var machine = new AnimatorMachine(_controller);

        // Wave alone is not enough while Arm is 0. The trigger stays set until the transition
        // begins, and is then put back to 0.
        machine.Parameters["Wave"] = 1;
        machine.Advance(0.1f);
        Assert.False(machine.InTransition(1));

        machine.Parameters["Arm"] = 1;
        // 0.25 of the 0.5 seconds is half the blend: the arm is halfway between 0 and 8. Until the
        // blend ends, the state is still Idle.
        machine.Advance(0.25f);
        Assert.True(machine.InTransition(1));
        Assert.Equal((NameHash)"Idle", machine.State(1).Name);
        Assert.Equal(0, machine.Parameters["Wave"]);
        Assert.Equal((4, 5), Show(machine)); // halfway from the layer below; the mask excludes the leg

        machine.Advance(0.25f);
        Assert.Equal((NameHash)"Arm.Gesture", machine.State(1).Path);
        // A quarter of the weight gives a quarter of the way from 0 to 8, which is 2.
        machine.SetWeight(1, 0.25f);
        Assert.Equal((2, 5), Show(machine));

        // Gesture ran during its blend too. Those 0.5 seconds and these 0.6 pass the end of the
        // clip of one second, so it goes back to Idle, which has no clip and leaves the arm to the
        // layer below.
        machine.Advance(0.6f);
        machine.Advance(0.1f);
        Assert.Equal((NameHash)"Idle", machine.State(1).Name);
        Assert.Equal((0, 5), Show(machine));
    }

    [Fact]
    public void Time_counts_repetitions_and_runs_backwards_below_zero()
    {
        var clip = Clip(("Arm", 0, 10));
        _controller.SetClip("ArmGesture", clip);
        var machine = new AnimatorMachine(_controller);

        // The whole part of the time counts the runs. Without a loop, 2.25 holds the end of the
        // clip, 10; with one, only the fraction 0.25 counts and gives 2.5.
        Assert.True(machine.Play("Gesture", 1, 2.25f));
        Assert.Equal(2.25f, machine.State(1).NormalizedTime);
        Assert.Equal(10, Show(machine).Arm);
        clip.Loop = true;
        Assert.Equal(2.5f, Show(machine).Arm);

        // From 1, at speed -1, 1.5 seconds lead to -0.5. In a loop that is the middle of the clip,
        // so the arm is at 5.
        machine.Play("Arm.Gesture", 1, 1);
        machine.Parameters["Speed"] = -1;
        machine.Advance(1.5f);
        Assert.Equal((-0.5f, -1), (machine.State(1).NormalizedTime, machine.State(1).Speed));
        Assert.Equal(5, Show(machine).Arm);
        Assert.False(machine.Play("Missing", 1, 0));

        machine.Advance(0);
        Assert.Equal((NameHash)"Idle", machine.State(1).Name); // played backwards, the clip ends at its beginning
    }

    [Fact]
    public void A_clip_is_replaced_in_a_playing_state_and_put_back()
    {
        // Three layers of clips: outer is asked first, then source, then the shared controller.
        // Setting null uncovers the clip below, and the time of the playing state stays at 0.5
        // throughout.
        var source = new AnimatorOverride(_controller);
        source.SetClip("ArmGesture", Clip(("Arm", 1, 1)));
        var outer = new AnimatorOverride(source);
        var machine = new AnimatorMachine(outer);
        machine.Play("Gesture", 1, 0.5f);
        Assert.Equal(1, Show(machine).Arm);

        outer.SetClip("ArmGesture", Clip(("Arm", 3, 3)));
        Assert.Equal(3, Show(machine).Arm);
        // A copy takes the replaced clips with it.
        Assert.Equal(3, outer.Copy().GetClip("ArmGesture")!.Tracks[0].At(default).X);
        outer.SetClip("ArmGesture", null);
        Assert.Equal(1, Show(machine).Arm);
        source.SetClip("ArmGesture", null);
        Assert.Equal(-1, Show(machine).Arm); // no curve, so nobody writes it
        Assert.Equal(0.5f, machine.State(1).NormalizedTime);
    }

    [Fact]
    public void Events_fire_once_each_loop_and_only_on_layers_with_weight()
    {
        var clip = new AnimationClip("", [], 1, 30, new ClipEvent(0, "Start"), new ClipEvent(1, "End")) { Loop = true };
        _controller.SetClip("ArmGesture", clip);
        var machine = new AnimatorMachine(_controller);
        // Spin, because Gesture would leave for Idle after its first run. Eight steps of 0.25 are
        // two loops of one second, each with one event at its start and one at its end.
        machine.Play("Spin", 1, 0);
        for (var i = 0; i < 8; i++)
            machine.Advance(0.25f);
        Assert.Equal(["Start", "End", "Start", "End"], machine.Events.Select(call => call.Method));

        // Without weight the layer's events are not called, so another whole loop leaves the four
        // as they were.
        machine.SetWeight(1, 0);
        machine.Advance(1);
        Assert.Equal(4, machine.Events.Count);
    }

    /// <summary>
    /// Each message must quote what is wrong: a parameter that was not declared, a state that does
    /// not exist, a condition that cannot be read, and a layer without states.
    /// </summary>
    [Theory]
    [InlineData("<Int name='A' /><Layer name='L'><State name='S' /><Transition to='S' when='B = 1' /></Layer>", "'B'")]
    [InlineData("<Int name='A' /><Layer name='L'><State name='S' /><Transition to='T' /></Layer>", "'T'")]
    [InlineData("<Int name='A' /><Layer name='L'><State name='S' /><Transition to='S' when='A == 1' /></Layer>", "'A == 1'")]
    [InlineData("<Int name='A' /><Layer name='L' />", "'L'")]
    public void A_faulty_controller_says_what_is_wrong(string rules, string expected) =>
        Assert.Contains(
            expected,
            Assert.Throws<FormatException>(() => AnimatorRules.Read(XElement.Parse($"<AnimatorController>{rules}</AnimatorController>"))).Message
        );

    private (float Arm, float Leg) Show(AnimatorMachine machine)
    {
        machine.Fill(_slots.Pose, _slots);
        return (Value(0), Value(1));

        // -1 stands for a slot that no layer has written, which differs from a written 0. Rounding
        // keeps small float errors out of the comparisons.
        float Value(int slot) => _slots.Pose.Covered(slot) > 0 ? MathF.Round(_slots.Pose.Over(slot, Vector4.Zero).X, 4) : -1;
    }

    /// <summary>
    /// Each track has one key at 0 and one at 1 second, and goes evenly from the first value to the
    /// second.
    /// </summary>
    private static AnimationClip Clip(params (string Object, float From, float To)[] tracks)
    {
        var times = new KeyTimes([0, 1]);
        return new("", tracks.Select(track => new AnimationTrack(new(track.Object, TrackKind.Scale), times, [new(track.From), new(track.To)])));
    }

    /// <summary>Pose slots for an arm and a leg.</summary>
    private sealed class Slots : IPoseTargets
    {
        /// <summary>
        /// The order matters: slot 0 is the arm and slot 1 the leg, as SlotsFor and Show expect.
        /// </summary>
        public Slots()
        {
            Pose.AddSlot(TrackKind.Position);
            Pose.AddSlot(TrackKind.Position);
        }

        public Pose Pose { get; } = new();

        /// <summary>
        /// The leg gets its slot only when the regions are all set, as on a layer without a mask.
        /// Under the mask LeftArm it gets -1, which leaves its track out, so the 9 of ArmGesture
        /// never shows.
        /// </summary>
        public int[] SlotsFor(AnimationClip clip, uint regions) =>
            [
                .. clip.Tracks.Select(track =>
                    (track.Target.Object, regions) switch
                    {
                        ("Arm", _) => 0,
                        (_, uint.MaxValue) => 1,
                        _ => -1,
                    }
                ),
            ];
    }
}
