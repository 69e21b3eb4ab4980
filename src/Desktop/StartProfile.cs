using System.Runtime;

namespace Tesmira.Desktop;

/// <summary>
/// Records what the JIT compiles at start-up, so that the next start compiles it on a background thread. Most of the program is compiled ahead of
/// time, but not the framework's generic code over our types, as for each async method.
/// </summary>
internal static class StartProfile
{
    private const string Name = "start.profile";

    /// <summary>Long enough for the avatar to appear, even on a slow machine.</summary>
    private static readonly TimeSpan Length = TimeSpan.FromSeconds(10);

    /// <summary>Uses the folder's profile, if it has one, and keeps a new one when the start is over.</summary>
    public static void Begin(string folder)
    {
        if (TryLock(folder) is not { } lockFile)
            return;
        ProfileOptimization.SetProfileRoot(folder);
        ProfileOptimization.StartProfile(Name);
        KeepAsync(lockFile).Forget();
    }

    private static async Task KeepAsync(FileStream lockFile)
    {
        await Task.Delay(Length).ConfigureAwait(false);
        ProfileOptimization.StartProfile(null);
        await lockFile.DisposeAsync();
    }

    /// <summary>Lets only one program use the profile: two would write to the same file, and the runtime trusts what it reads there.</summary>
    private static FileStream? TryLock(string folder)
    {
        try
        {
            Directory.CreateDirectory(folder);
            return new FileStream(Path.Combine(folder, Name + ".lock"), FileMode.OpenOrCreate, FileAccess.Write, FileShare.None);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            // Without the profile, the start takes a little longer.
            return null;
        }
    }
}
