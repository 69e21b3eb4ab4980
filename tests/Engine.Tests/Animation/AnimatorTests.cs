/*
 * Checks an Animator and a ClipPlayer by building small object trees in code, running a number of
 * frames and comparing the objects' values with worked numbers. MakeAvatar builds the tree and its
 * body, and Controller joins layer rules written as XML with clips whose tracks mostly come from
 * Turn. The app has to be running before objects are made, so it starts first in each test. Angles
 * are rounded before comparing because they are read back from rotations.
 */
using System.Xml.Linq;

namespace Engine.Tests;

public class AnimatorTests
{
    [Fact]
    public void Only_members_that_a_clip_animates_are_written_even_after_a_change_of_controller()
    {
        using var app = TestApp.Start();
        var (animator, arm, leg) = MakeAvatar();
        // Standby has a track for Arm only, so Leg must keep the 10 degrees that code gives it.
        var standby = Controller("<Layer name='Base'><State name='Standby' clip='Standby' /></Layer>", ("Standby", Turn("Arm", 90)));
        animator.Controller = standby;
        leg.LocalAngles = new Vector3(10, 0, 0);
        app.Frames();
        Assert.Equal((90, 10), (MathF.Round(arm.LocalAngles.X), MathF.Round(leg.LocalAngles.X)));

        // Sit animates only Leg. Arm is set to 20 after the change and must stay there, since no
        // track of the new controller writes it.
        animator.Controller = Controller("<Layer name='Base'><State name='Sit' clip='Sit' /></Layer>", ("Sit", Turn("Leg", 45)));
        arm.LocalAngles = new Vector3(20, 0, 0);
        app.Frames();
        Assert.Equal((20, 45), (MathF.Round(arm.LocalAngles.X), MathF.Round(leg.LocalAngles.X)));

        animator.Controller = standby;
        leg.LocalAngles = Vector3.Zero;
        // A step of zero seconds already applies the pose, so the result doesn't depend on a frame
        // passing.
        animator.Update(0);
        Assert.Equal((90, 0), (MathF.Round(arm.LocalAngles.X), MathF.Round(leg.LocalAngles.X)));
    }

    [Fact]
    public void A_layer_of_half_weight_blends_with_values_written_by_code()
    {
        using var app = TestApp.Start();
        var (animator, arm, leg) = MakeAvatar();
        // The base layer's state has no clip, so the second layer blends with the objects' own
        // values: halfway from 0 to 90 is 45. Its mask lets through the left arm and what hangs
        // below it, but not Leg.
        animator.Controller = Controller(
            "<Layer name='Base'><State name='Nothing' /></Layer><Layer name='Half' weight='0.5' mask='LeftArm'><State name='Both' clip='Both' /></Layer>",
            ("Both", [.. Turn("Arm", 90), .. Turn("Leg", 90), .. Turn("Sleeve", 90)])
        );
        // Several frames show that the blend doesn't feed on its own result, which would creep
        // from 45 to 67.5 and on towards 90.
        app.Frames(5);
        Assert.Equal((45, 0), (MathF.Round(arm.LocalAngles.X), leg.LocalAngles.X));

        arm.LocalAngles = new Vector3(50, 0, 0); // written by code, as tracking does
        // Half of the way from 50 to 90 is 70. The next frame has no new write by code and must
        // stay at 70; taking 70 as the new start would give 80.
        app.Frames();
        Assert.Equal(70, MathF.Round(arm.LocalAngles.X));
        app.Frames();
        Assert.Equal(70, MathF.Round(arm.LocalAngles.X));
        animator.RootMotion = false; // the same value once more, as every new motion sets it
        app.Frames();
        Assert.Equal(70, MathF.Round(arm.LocalAngles.X));

        var sleeve = new SceneObject("Sleeve", arm); // comes later, and belongs to the arm
        app.Frames();
        Assert.Equal(45, MathF.Round(sleeve.LocalAngles.X));
        // The track has to find the new object of the same name after its first target is gone.
        sleeve.DestroyNow();
        sleeve = new SceneObject("Sleeve", arm);
        app.Frames(2);
        Assert.Equal(45, MathF.Round(sleeve.LocalAngles.X));
    }

    [Fact]
    public void A_clip_player_sets_members_and_calls_methods_and_completes_with_its_clip()
    {
        using var app = TestApp.Start();
        var panel = new SceneObject("Panel");
        var listener = panel.Add<Listener>();
        var player = panel.Add<ClipPlayer>();
        player.Clips =
        [
            ClipFile.Read(
                XElement.Parse(
                    """
                    <AnimationClip>
                      <Track object="Panel" member="Listener.Strength" keys="0:0 0.5:8" />  <Track object="Hint" member="Active" keys="0:false 0.25:true" />
                      <Event at="0.4" call="OnOpen" value="3" />
                    </AnimationClip>
                    """
                ),
                "Open",
                _ => null
            ),
        ];
        // Hint is made after the clips were assigned, so its track can be tied to it only later.
        var hint = new SceneObject("Hint", panel);

        // Play applies the keys at time 0 at once, so Hint is inactive before a frame has run.
        var played = player.Play("Open");
        Assert.False(hint.Active);
        // 0.3 s lies after the key at 0.25, which shows Hint, and before the event at 0.4.
        app.Seconds(0.3f);
        Assert.Equal((true, 0), (hint.Active, listener.Opened));
        app.Finish(played, 0.3f);
        Assert.Equal((8, 3, false), (listener.Strength, listener.Opened, player.IsPlaying));
        // An unknown name gives a completed task, so a caller that awaits it goes on.
        Assert.True(player.Play("Unknown").IsCompletedSuccessfully);

        using var cancel = new CancellationTokenSource();
        played = player.Play("Open", cancel.Token);
        cancel.Cancel();
        Assert.True(played.IsCanceled && !player.IsPlaying);
    }

    [Fact]
    public void Reactivating_an_object_restarts_its_animator_but_reenabling_the_animator_does_not()
    {
        using var app = TestApp.Start();
        var (animator, _, _) = MakeAvatar();
        animator.Controller = Controller("<Layer name='Base'><State name='First' /><State name='Second' /></Layer>");
        var events = new List<NameHash>();
        animator.States().Subscribe(state => events.Add(state.Name)).AddTo(animator);

        // Played before the first frame, so the layer's default state First isn't reported ahead
        // of Second.
        animator.Play("Second");
        animator.Enabled = false;
        animator.Enabled = true;
        app.Frames();
        // Switching the owner off and on returns the layer to First, while switching only the
        // animator above kept Second and reported nothing.
        animator.Owner.Active = false;
        animator.Owner.Active = true;
        app.Frames();
        Assert.Equal(["Second", "First"], events);
    }

    private static (Animator Animator, SceneObject Arm, SceneObject Leg) MakeAvatar()
    {
        var avatar = new SceneObject("Avatar");
        var hips = new SceneObject("Hips", avatar);
        var arm = new SceneObject("Arm", hips);
        var leg = new SceneObject("Leg", hips);
        var animator = avatar.Add<Animator>();
        animator.Body = new HumanBody
        {
            Bones =
            [
                new() { Bone = HumanBone.Hips, Name = "Hips" },
                new() { Bone = HumanBone.LeftUpperArm, Name = "Arm" },
                new() { Bone = HumanBone.LeftUpperLeg, Name = "Leg" },
            ],
        };
        Assert.Equal(arm, animator.Bone(HumanBone.LeftUpperArm));
        Assert.Null(animator.Bone(HumanBone.Head));
        return (animator, arm, leg);
    }

    /// <summary>
    /// The clip attribute of a state is looked up among the names given here. Two clips of one name
    /// would throw in ToDictionary.
    /// </summary>
    private static AnimatorController Controller(string layers, params (string Name, AnimationTrack[] Tracks)[] clips) =>
        new(
            AnimatorRules.Read(XElement.Parse($"<AnimatorController>{layers}</AnimatorController>")),
            clips.ToDictionary(clip => clip.Name, clip => new AnimationClip(clip.Name, clip.Tracks))
        );

    /// <summary>
    /// A single key at time 0 holds the same rotation for the whole clip. Rotation tracks store
    /// quaternions as vectors, hence the conversion.
    /// </summary>
    private static AnimationTrack[] Turn(string name, float degrees) =>
        [new(new TrackTarget(name, TrackKind.Rotation), new KeyTimes([0]), [Rotations.FromAngles(degrees, 0, 0).AsVector4()])];

    private sealed class Listener : Component
    {
        [Authored]
        public float Strength { get; set; }
        public int Opened { get; private set; }

        /// <summary>
        /// The event finds this private method by name, and its value, written as text in the clip,
        /// arrives as an int.
        /// </summary>
        [ClipEvent]
        private void OnOpen(int value) => Opened = value;
    }
}
