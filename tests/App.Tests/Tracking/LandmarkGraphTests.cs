using Tesmira.Landmarks;

namespace Tesmira.Features;

public sealed class LandmarkGraphTests
{
    /// <summary>A tracker that starts again would take on the face of whoever sat there before, and keep it.</summary>
    [Fact]
    public void Each_camera_gets_only_the_landmarks_of_its_own_frames()
    {
        using var app = TestApp.Start();
        using var graph = new LandmarkGraph(withBody: false);
        using var before = Clips.Open("face", 640, 480);
        Assert.True(SpinWait.SpinUntil(() => before.Size.Width > 0, TimeSpan.FromMinutes(1)));
        graph.Send(before);

        using var now = Clips.Open("face", 320, 240);
        LandmarkResult? first = null;
        SpinWait.SpinUntil(
            () =>
            {
                first = graph.Take(now);
                graph.Send(now);
                return first is not null;
            },
            TimeSpan.FromMinutes(1)
        );

        Assert.Equal(320, first?.Width);
    }
}
