/*
 * Defines the figures of a performance report and writes them into an event's arguments. The frame
 * times are all floats, and FrameTimingUpdater builds and deconstructs them by position, so
 * reordering them would mix up measures without a compile error.
 */
namespace Tesmira.Core;

/// <summary>How long a frame takes; the times are in milliseconds.</summary>
public readonly record struct FrameTimeSample(
    float FramesPerSecond,
    float FullFrameTime,
    float MainThreadCPUFrameTime,
    float MainThreadCPUPresentWaitTime,
    float RenderThreadCPUFrameTime,
    float GPUFrameTime
);

/// <summary>One sample of how well the program runs; sizes are bytes.</summary>
public readonly record struct PerformanceKpi(
    FrameTimeSample FrameTimeSample,
    long UsedMonoHeapSize,
    long TotalAllocateMemory,
    float SendBytes,
    float RecvBytes,
    string ThermalState
)
{
    /// <summary>
    /// Flattens the nested sample into the same level as the other figures. The full frame time and
    /// the wait for the display are not written, so a report does not contain them.
    /// </summary>
    internal void WriteTo(EventArguments arguments)
    {
        arguments.SetValue("fps", FrameTimeSample.FramesPerSecond);
        arguments.SetValue("main_thread_time", FrameTimeSample.MainThreadCPUFrameTime);
        arguments.SetValue("render_thread_time", FrameTimeSample.RenderThreadCPUFrameTime);
        arguments.SetValue("gpu_frame_time", FrameTimeSample.GPUFrameTime);
        arguments.SetValue("mono_memory", UsedMonoHeapSize);
        arguments.SetValue("native_memory", TotalAllocateMemory);
        arguments.SetValue("send_bytes", SendBytes);
        arguments.SetValue("recv_bytes", RecvBytes);
        arguments.SetValue("thermal_state", ThermalState);
    }
}
