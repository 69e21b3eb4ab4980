using System.Reflection;

namespace Tesmira.Core;

/// <summary>Which build this is. The build writes both into the program that was started.</summary>
public static class LibraryVersion
{
    private static readonly string[] Parts = (Assembly.GetEntryAssembly() ?? typeof(LibraryVersion).Assembly)
        .GetCustomAttribute<AssemblyInformationalVersionAttribute>()!
        .InformationalVersion.Split('+');

    public static string Read() => Parts[0];

    /// <summary>The commit that was built; "-" when it is not known.</summary>
    public static string ReadCommitHash() => Parts.Length > 1 ? Parts[1][..Math.Min(Parts[1].Length, 8)] : "-";

    /// <summary>Both, as in "1.2.3(abc)".</summary>
    public static string ReadDetailVersion() => $"{Read()}({ReadCommitHash()})";
}
