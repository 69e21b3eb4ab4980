/*
 * Checks the head position and blend shapes that MediaPipeHeadSolver gets from face points, above
 * all that lids which merely differ are not taken for a wink. The resting face is found once in
 * the clip and then shared, so a test that moves points works on a copy. The solver carries state
 * from picture to picture. Each test therefore starts with a new one, and the number of pictures
 * shown is part of the case.
 */
using Tesmira.Landmarks;
using static Tesmira.Avatars.BlendShapeLocation;

namespace Tesmira.Features;

/// <summary>On the points of a real face, some of which the tests move.</summary>
public sealed class HeadSolverTests
{
    private static readonly NormalizedRect Rect = new(0.5f, 0.3f, 0.4f, 0);

    private static readonly Lazy<Vector3[]> RestingFace = new(() =>
    {
        // The clip is played through the app's camera devices, so an app is started for as long as
        // the face is being read.
        using var app = TestApp.Start();
        using var landmarker = new FaceLandmarker(LandmarkGraph.ModelFolder);
        var face = Clips.Play("face", 1).Select(landmarker.Find).Single()!;
        // Moves the origin to the middle of the 640 by 480 picture and divides by its height, so a
        // point at x 560 gets 0.5.
        return [.. face.Points.Select(point => (point - new Vector3(320, 240, 0)) / 480)];
    });

    [Theory]
    [InlineData(386, 374, 1, EyeBlinkLeft, EyeBlinkRight)] // the eye on the right of the mirror shuts
    [InlineData(159, 145, 1, EyeBlinkRight, EyeBlinkLeft)]
    [InlineData(14, 152, 0.8f, JawOpen, EyeBlinkLeft)] // the lower lip goes to the chin
    [InlineData(291, 2, 1, MouthSmileLeft, MouthSmileRight)] // a corner of the mouth rises
    [InlineData(78, 308, 0.5f, MouthFunnel, JawOpen)]
    public void A_new_solver_shows_open_eyes_and_then_what_moves(int point, int towards, float part, string rises, string stays)
    {
        var solver = new MediaPipeHeadSolver();
        var face = RestingFace.Value.ToArray();
        // A single picture must be enough for open eyes, with no time to get used to the face.
        solver.UpdateLandmarks(face, Rect);
        Assert.Equal(0, solver.BlendShapes[EyeBlinkLeft] + solver.BlendShapes[EyeBlinkRight]);
        for (var i = 0; i < 1000; i++) // a long stare
            solver.UpdateLandmarks(face, Rect);
        var resting = solver.BlendShapes;
        Assert.Equal((0, 0), (resting[EyeBlinkLeft], resting[EyeBlinkRight]));

        // Moves the point the given part of the way to the other one: 1 puts them together, 0.5
        // halves the gap.
        face[point] = Vector3.Lerp(face[point], face[towards], part);
        for (var i = 0; i < 6; i++)
            solver.UpdateLandmarks(face, Rect);

        Assert.InRange(solver.BlendShapes[rises], 0.3f, 1);
        Assert.Equal(resting[stays], solver.BlendShapes[stays], 0.01f);
    }

    /// <summary>The lids of the clip's man, who looks down, differ like this.</summary>
    [Theory]
    [InlineData(0.2f, 0.4f)]
    [InlineData(0.4f, 0.2f)]
    [InlineData(0, 0.4f)]
    [InlineData(0, 0.5f)] // while the head goes down
    public void Lids_that_follow_a_look_down_are_no_wink(float left, float right)
    {
        var solver = new MediaPipeHeadSolver();
        // A hundred pictures at rest come first, so that the solver knows this face with open eyes
        // before the lids move.
        AssertBothEyesAlike(solver, 0, 0, pictures: 100);
        AssertBothEyesAlike(solver, left, right, pictures: 30);
    }

    [Fact]
    public void A_look_down_after_a_blink_is_no_wink()
    {
        var solver = new MediaPipeHeadSolver();
        AssertBothEyesAlike(solver, 0, 0, pictures: 100);
        AssertBothEyesAlike(solver, 1, 1, pictures: 3);
        AssertBothEyesAlike(solver, 0, 0, pictures: 30);
        // This blink is slightly uneven and leads directly into lids that differ by 0.4, with no
        // open eyes between them.
        AssertBothEyesAlike(solver, 1, 0.9f, pictures: 3);
        AssertBothEyesAlike(solver, 0.75f, 0.35f, pictures: 30);
    }

    [Fact]
    public void An_empty_face_does_not_disturb_later_ones()
    {
        var solver = new MediaPipeHeadSolver();
        for (var i = 0; i < 40; i++)
        {
            // Picture 0 is empty before the solver has seen any face, picture 2 after it has seen
            // one. Their points are all zero and the rectangle has no size.
            var isBroken = i is 0 or 2;
            solver.UpdateLandmarks(
                isBroken ? new Vector3[FaceLandmarker.PointCount] : RestingFace.Value,
                isBroken ? new NormalizedRect(0.5f, 0, 0, 0) : Rect
            );
            // One NaN or infinity in any part makes the whole sum not finite.
            Assert.True(float.IsFinite(solver.HeadPosition.Length() + solver.HeadRotation.Length() + solver.BlendShapes.Values.Sum()));
        }
        Assert.Equal(0.7f, solver.HeadPosition.Z, 0.001f);
        Assert.Equal(0, solver.BlendShapes[EyeBlinkLeft]);
    }

    /// <param name="left">How far the lids have come together: 1 for a shut eye.</param>
    private static void AssertBothEyesAlike(MediaPipeHeadSolver solver, float left, float right, int pictures)
    {
        var face = RestingFace.Value.ToArray();
        // 386 and 374 are the lids of one eye, 159 and 145 those of the other. With 0.4 the upper
        // point covers 40 percent of the gap.
        face[386] = Vector3.Lerp(face[386], face[374], left);
        face[159] = Vector3.Lerp(face[159], face[145], right);
        for (var i = 0; i < pictures; i++)
        {
            solver.UpdateLandmarks(face, Rect);
            // Compared after each picture, so a wink that shows only briefly on the way fails too.
            Assert.Equal(solver.BlendShapes[EyeBlinkLeft], solver.BlendShapes[EyeBlinkRight], 0.01f);
        }
    }
}
