/*
 * Feeds measured faces to a HostFaceSolver frame by frame and checks the tracking data it records.
 * Show does the stepping and parses the latest record. The solver keeps state between calls, so
 * the order of the steps within a test matters, while xUnit gives each test case a new solver.
 */
using Tesmira.Desktop;
using Tesmira.Features;

public sealed class HostFaceSolverTests
{
    private static readonly FaceMeasures Resting = new(
        new Vector3(0.1f, 0, 0.2f),
        Vector3.Zero,
        new Vector2(0.3f),
        Vector2.Zero,
        new Vector3(5, 0.1f, 0.1f)
    );
    private readonly HostFaceSolver _solver = new();

    [Fact]
    public void A_lost_face_blends_to_a_neutral_one()
    {
        _solver.Step(null, 1);
        Assert.Null(_solver.Record);
        var calm = Show(Resting, 1);

        var lively = Show(Resting with { Angles = new Vector3(0, 30, 0), Lids = new Vector2(0.1f, 0.3f), Mouth = new Vector3(5, 0.1f, 3) }, 0.1f);
        // The turn changes its sign, the lid at 0.1 counts as closed (0), and the one still at its
        // resting 0.3 as open (1).
        Assert.Equal((-30, Vector2.UnitY, 1), (lively.Euler.Y, lively.Eyes, lively.Jaw));
        // For 0.3 seconds without a face the last pose holds exactly; 0.4 seconds later it is on
        // its way back, and after 5 more it is neutral.
        Assert.Equal(lively, Show(null, 0.3f));
        Assert.InRange(Show(null, 0.4f).Euler.Y, -25, -5);
        Assert.Equal(calm, Show(null, 5));
    }

    [Theory]
    [InlineData(false, -20)]
    [InlineData(true, 0)]
    public void Auto_adjust_uses_a_lasting_pose_as_the_neutral_one(bool autoAdjust, float turn)
    {
        _solver.AutoAdjust = autoAdjust;
        Assert.Equal(turn, Show(Resting with { Angles = new Vector3(0, 20, 0) }, 40).Euler.Y, 0.5f);
    }

    private TrackingData Show(FaceMeasures? face, float seconds)
    {
        // Time passes in whole frames, so 0.3 seconds are nine steps.
        for (var i = 0; i < MathF.Round(seconds * 30); i++)
            _solver.Step(face, 1 / 30f);
        return TrackingData.Parse(_solver.Record)!.Value;
    }

    [Fact]
    public void The_eye_on_the_right_of_the_picture_is_the_first()
    {
        // Only the eyes: corners one apart, and lids that differ.
        var points = new Vector3[478];
        points[263].X = 1;
        points[133].X = 1;
        points[386].Y = 0.3f;
        points[159].Y = 0.1f;
        Assert.Equal(new Vector2(0.3f, 0.1f), FaceMeasures.Of(new(points, default), 640, 480).Lids);
    }
}
