using System.Runtime.InteropServices;

namespace Tesmira.Workshop;

/// <summary>
/// Many programs come and go in this process. What their drivers free lies between what others still use, so the C library keeps it: gigabytes
/// after some minutes.
/// </summary>
internal static partial class FreedMemory
{
    public static void GiveBack()
    {
        if (!OperatingSystem.IsLinux())
            return;
        try
        {
            _ = Trim(0);
        }
        catch (Exception error) when (error is EntryPointNotFoundException or DllNotFoundException)
        {
            // Other C libraries have no such call.
        }
    }

    [LibraryImport("libc.so.6", EntryPoint = "malloc_trim")]
    private static partial int Trim(nuint kept);
}
