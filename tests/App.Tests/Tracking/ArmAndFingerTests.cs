/*
 * Poses an avatar through FullIKMotion and measures the angles and distances between its bones.
 * xUnit creates the class anew for each test case, so each starts with a fresh stage. Follow is
 * the common path: it gets a motion for each picture, gives it to the controller and runs the app.
 * The arm test builds its landmarks, the finger test takes them from a clip, and the last test
 * writes its motion by hand before it tries BodyIk directly.
 */
using Tesmira.Landmarks;

namespace Tesmira.Features;

/// <summary>From landmarks through solvers and inverse kinematics to the bones of a real avatar, which faces the camera.</summary>
public sealed class ArmAndFingerTests : IDisposable
{
    private readonly TestStage _stage = new();
    private readonly Animator _animator;
    private readonly MediaPipeHolisticFullIKMotionSolver _solver;

    public ArmAndFingerTests()
    {
        _stage.Wear(Original.F001);
        _stage.Avatar.Owner.Angles = new Vector3(0, 180, 0);
        _stage.Avatar.SetVisibility(true);
        _stage.App.Frames(5);
        // The animator belongs to the loaded character, so the look must be worn before this, and
        // both solvers are built on it.
        _animator = _stage.Avatar.Owner.GetBelow<ICharacterView>()!.Animator;
        _solver = new(_animator, new SceneObject("Tracker").Add<MediaPipePoseSolver>(), new MediaPipeHandSolver(_animator));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void An_arm_waves_as_in_a_mirror_survives_a_broken_frame_and_sinks_when_it_is_lost(bool isLeft)
    {
        var side = isLeft ? 1 : -1; // the avatar's left is on the right of the screen
        // The elbow is out and below the shoulder, and the forearm points up again, so the wrist
        // ends 0.09 above the shoulder (-0.15 + 0.24).
        var upperArm = new Vector3(side * 0.2f, -0.15f, -0.1f);
        var forearm = new Vector3(side * 0.05f, 0.24f, -0.08f);
        var shoulder = Arm("UpperArm");
        var elbow = Arm("LowerArm");
        var wrist = Arm("Hand");
        var other = _animator.Bone(BoneToHolisticIndex.GetBone("Hand", !isLeft)!.Value)!;
        // The height of a wrist at rest, against which both the other arm and the lost arm are
        // measured.
        var hanging = wrist.Position.Y;

        // The broken frame: shoulder, elbow and wrist lie on one point, so the arm has no
        // direction, yet it is fully visible. It comes first, so that anything invalid the solver
        // kept would spoil the sixty good ones.
        Show(1, Vector3.Zero, Vector3.Zero, visibility: 1);
        Show(60, upperArm, forearm, visibility: 1);
        Assert.InRange(Directions.Angle(elbow.Position - shoulder.Position, upperArm), 0, 12);
        Assert.InRange(Directions.Angle(wrist.Position - elbow.Position, forearm), 0, 12);
        Assert.Equal(hanging, other.Position.Y, 0.05f);

        // The open palm faces the camera: fingers up, the index nearer to the head than the little finger.
        var fingers = BoneToHolisticIndex.FingerBones(isLeft).Select(bone => _animator.Bone(bone)!.Position).ToArray();
        Assert.InRange(Directions.Angle(fingers[8] - wrist.Position, Vector3.UnitY), 0, 25);
        Assert.InRange(Directions.Angle(fingers[12] - fingers[3], side * Vector3.UnitX), 0, 35);

        // The landmarks still show a raised arm, but with a visibility of 0.59 it counts as lost
        // and sinks to rest.
        Show(90, upperArm, forearm, visibility: 0.59f);
        Assert.Equal(hanging, wrist.Position.Y, 0.05f);

        // After a walk it is not drawn to where it was last up.
        _stage.Avatar.Owner.Position += 5 * Vector3.UnitZ;
        // Ten pictures are few for the arm to rise again, hence the wider limit of 30 degrees.
        Show(10, upperArm, forearm, visibility: 1);
        Assert.InRange(Directions.Angle(elbow.Position - shoulder.Position, upperArm), 0, 30);

        SceneObject Arm(string name) => _animator.Bone(BoneToHolisticIndex.GetBone(name, isLeft)!.Value)!;

        void Show(int pictures, Vector3 upper, Vector3 lower, float visibility)
        {
            var pose = new MyLandmark[Landmarks.Pose.PointCount];
            // In MediaPipe's pose 11 and 12 are the shoulders, with the elbow 2 and the wrist 4
            // further on. The shoulder stays at zero, so the other points are relative to it.
            var at = isLeft ? 11 : 12;
            pose[at + 2] = new MyLandmark(upper);
            pose[at + 4] = new MyLandmark(upper + lower, visibility);
            // The wrist and then four points for each of five fingers: i / 4 - 2 spreads the
            // fingers from -2 to 2 steps sideways, and i % 4 goes up the finger from 0.08 to 0.14.
            // For i = 5 that is x 0.02 to one side and y 0.1.
            var hand = new MyLandMarkList([
                default,
                .. Enumerable.Range(0, 20).Select(i => new MyLandmark(new(side * 0.02f * (i / 4 - 2), 0.08f + 0.02f * (i % 4), 0))),
            ]);
            Follow(pictures, () => _solver.Solve(new(new MyLandMarkList(pose), isLeft ? hand : null, isLeft ? null : hand))!);
        }
    }

    [Fact]
    public void The_fingers_close_around_the_cup_of_the_clip()
    {
        using var landmarker = new HandLandmarker(LandmarkGraph.ModelFolder);
        var solver = new MediaPipeHandSolver(_animator);
        var wrist = Bone(HumanBone.LeftHand);
        var index = Bone(HumanBone.LeftIndexProximal);
        var tip = Bone(HumanBone.LeftIndexDistal);
        // Keeps the hand at its starting pose, so that only the fingers are driven by the clip.
        var held = new TransformData(wrist);

        foreach (var picture in Clips.Play("hand", 15))
        {
            // The clip plays by the wall clock, so a busy machine may get a picture in which the hand is not found.
            if (landmarker.Find(picture, expected: 1).FirstOrDefault() is not { } hand)
                continue;
            var landmarks = new MyLandMarkList(hand, picture.Width);
            Follow(
                1,
                () => new FullIKMotion { LeftHand = held, LeftFinger = solver.ConvertLandmarksToFingerMotion(true, landmarks, 1)!.FingerMotion }
            );
        }

        // A left hand's palm is on the side of its +Z.
        Assert.InRange(Directions.Angle(index.Position - wrist.Position, tip.Position - index.Position), 35, 130);
        // The angle alone would also accept a finger bent backwards. The sign shows that the tip
        // is on the palm's side.
        Assert.True(Vector3.Dot(tip.Position - index.Position, wrist.Forward) > 0.01f);
    }

    [Fact]
    public void Feet_stay_while_the_pelvis_sinks_and_the_head_reaches_its_target()
    {
        var hips = Bone(HumanBone.Hips);
        var head = Bone(HumanBone.Head);
        var foot = Bone(HumanBone.LeftFoot);
        var knee = Bone(HumanBone.LeftLowerLeg);
        var standing = hips.Position;
        var footAt = new TransformData(foot);
        var crouch = new FullIKMotion { Pelvis = new(standing - 0.3f * Vector3.UnitY, hips.Rotation), LeftFoot = footAt };

        // The target stays 0.3 below the standing height. If each frame went half the way from
        // where the last one ended, ten frames would come within a millimetre of it, instead of
        // staying at 0.15.
        Follow(10, () => crouch);
        Assert.Equal(standing.Y - 0.15f, hips.Position.Y, 0.02f); // half the way in every frame, not further and further
        Assert.InRange(Vector3.Distance(foot.Position, footAt.Position), 0, 0.001f);
        // After the half turn the avatar looks along -Z, so a smaller Z means that the knee bends
        // forwards.
        Assert.True(knee.Position.Z < foot.Position.Z - 0.1f);

        // With the controller's inverse kinematics off, the hips must come back up by themselves.
        _stage.Avatar.Controller.SwitchVrIk(false);
        _stage.App.Frames(2);
        Assert.Equal(standing.Y, hips.Position.Y, 0.02f);

        var ik = _animator.Owner.Add<BodyIk>();
        Assert.True(ik.FindBones(_animator));
        ik.Head.Target = new SceneObject("Target") { Position = head.Position + new Vector3(0.1f, -0.05f, 0) };
        ik.Head.PositionWeight = 1;
        _stage.App.Frames(3);
        Assert.InRange(Vector3.Distance(head.Position, ik.Head.Target.Position), 0, 0.001f);
    }

    public void Dispose() => _stage.Dispose();

    private SceneObject Bone(HumanBone bone) => _animator.Bone(bone)!;

    /// <summary>
    /// Calls solve again for each picture, so a solver that keeps state moves on with the frames. A
    /// constant motion is simply applied again.
    /// </summary>
    private void Follow(int pictures, Func<FullIKMotion> solve)
    {
        for (var picture = 0; picture < pictures; picture++)
        {
            _stage.Avatar.Controller.UpdateFullIK(solve());
            _stage.App.Frames();
        }
    }
}
