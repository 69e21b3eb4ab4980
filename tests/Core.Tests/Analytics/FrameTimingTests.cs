/*
 * Checks how FrameTimingUpdater names the bottleneck of one frame and how it sums up many frames
 * without allocating memory.
 */
namespace Tesmira.Core;

public sealed class FrameTimingTests
{
    /// <summary>
    /// Without a GPU time nothing is decided. With CPU and GPU both at 7, a wait of 1 means
    /// PresentLimited, but 0.4 is too short to count.
    /// </summary>
    [Theory]
    [InlineData(0, 5, 0, PerformanceBottleneck.Indeterminate)]
    [InlineData(9, 5, 0, PerformanceBottleneck.GPU)]
    [InlineData(7, 9, 0, PerformanceBottleneck.CPU)]
    [InlineData(9, 9, 0, PerformanceBottleneck.FullUtilization)]
    [InlineData(7, 7, 1, PerformanceBottleneck.PresentLimited)]
    [InlineData(7, 7, 0.4f, PerformanceBottleneck.FullUtilization)]
    public void The_bottleneck_follows_from_GPU_and_CPU_and_wait_times(float gpu, float main, float wait, PerformanceBottleneck expected) =>
        Assert.Equal(expected, FrameTimingUpdater.DetermineBottleneck(new(100, 10, main, wait, 0, gpu)));

    [Fact]
    public void The_statistics_cover_the_last_thirty_frames_leave_out_empty_ones_and_allocate_nothing()
    {
        var timing = new FrameTimingUpdater();
        // This frame of 1000 ms must have left the window by the end, or the maximum would not be
        // 20.
        timing.UpdateFrameTiming(new FrameCost(1, 1, 0, 1));

        Assert.Equal(0, Allocations.Of(Update));
        // Full frames last 10 or 20 ms in turn, which gives 15 on average. Counting the empty
        // third would give a minimum of 0 and an average of 10.
        Assert.Equal(
            [10, 15, 20],
            new[] { timing.SampleMin, timing.SampleAverage, timing.SampleMax }.Select(sample => MathF.Round(sample.FullFrameTime))
        );
        Assert.Equal(new BottleneckHistogram(0, 0, GPU: 1, 0), timing.Histogram);

        void Update()
        {
            for (var frame = 0; frame < 90; frame++)
                timing.UpdateFrameTiming(frame % 3 == 0 ? default : new FrameCost(0.01 * (frame % 3), 0.002, 0, 0.014));
        }
    }
}
