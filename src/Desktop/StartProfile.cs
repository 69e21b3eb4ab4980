using System.Runtime;

namespace Tesmira.Desktop;

/// <summary>
/// Notes what the runtime has to compile in a start, so that the next one has it compiled beside the main thread. Most of the program is compiled
/// ahead, but not what the framework's generic code becomes with our types, as for each asynchronous method.
/// </summary>
internal static class StartProfile
{
    private const string Name = "start.profile";

    /// <summary>Then the avatar stands there, also on a slow machine.</summary>
    private static readonly TimeSpan Length = TimeSpan.FromSeconds(10);

    /// <summary>Uses the folder's profile, if it has one, and keeps a new one when the start is over.</summary>
    public static void Begin(string folder)
    {
        if (TryLock(folder) is not { } turn)
            return;
        ProfileOptimization.SetProfileRoot(folder);
        ProfileOptimization.StartProfile(Name);
        KeepAsync(turn).Forget();
    }

    private static async Task KeepAsync(FileStream turn)
    {
        await Task.Delay(Length).ConfigureAwait(false);
        ProfileOptimization.StartProfile(null);
        await turn.DisposeAsync();
    }

    /// <summary>Two programs of one user would write into the same file, and the runtime trusts what it reads there.</summary>
    private static FileStream? TryLock(string folder)
    {
        try
        {
            Directory.CreateDirectory(folder);
            return new FileStream(Path.Combine(folder, Name + ".lock"), FileMode.OpenOrCreate, FileAccess.Write, FileShare.None);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            // Such a start takes a little longer.
            return null;
        }
    }
}
