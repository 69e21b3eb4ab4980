using System.Runtime.InteropServices;

namespace Engine;

/// <summary>
/// Lets the C library keep what a software renderer frees at the end of each frame. Otherwise it may return the memory to the system and request it
/// again for the next frame, which makes the main thread work up to five times as much.
/// </summary>
internal static partial class MallocOptions
{
    // M_TRIM_THRESHOLD and M_MMAP_THRESHOLD of the GNU C library.
    private const int TrimThreshold = -1;
    private const int MapThreshold = -3;

    /// <summary>How many unused bytes it may keep at the end of the heap.</summary>
    private const int MaxUnusedBytes = 256 << 20;

    /// <summary>Larger allocations still come from the system each time; the library allows no higher limit.</summary>
    private const int MaxHeapAllocation = 32 << 20;

    public static void KeepFreedMemory()
    {
        if (!OperatingSystem.IsLinux())
            return;
        try
        {
            _ = SetOption(TrimThreshold, MaxUnusedBytes);
            _ = SetOption(MapThreshold, MaxHeapAllocation);
        }
        catch (Exception error) when (error is EntryPointNotFoundException or DllNotFoundException)
        {
            // Other C libraries have no such setting.
        }
    }

    [LibraryImport("libc.so.6", EntryPoint = "mallopt")]
    private static partial int SetOption(int option, int value);
}
