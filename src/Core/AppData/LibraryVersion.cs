using System.Reflection;

namespace Tesmira.Core;

/// <summary>The version and commit of this build, which the build writes into the assembly of the started program.</summary>
public static class LibraryVersion
{
    private static readonly string[] Parts = (Assembly.GetEntryAssembly() ?? typeof(LibraryVersion).Assembly)
        .GetCustomAttribute<AssemblyInformationalVersionAttribute>()!
        .InformationalVersion.Split('+');

    public static string Read() => Parts[0];

    /// <summary>The commit that was built; "-" when it is not known.</summary>
    public static string ReadCommitHash() => Parts.Length > 1 ? Parts[1][..Math.Min(Parts[1].Length, 8)] : "-";

    /// <summary>Version and commit, as in "1.2.3(abc)".</summary>
    public static string ReadDetailVersion() => $"{Read()}({ReadCommitHash()})";
}
