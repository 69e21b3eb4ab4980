using System.Runtime.InteropServices;

namespace Engine;

/// <summary>
/// Excludes this machine from the proxy. Where a company or a university sets one by environment variables, calls to servers on this machine
/// would go there too, with the session that they carry, and the proxy can't reach those servers.
/// </summary>
internal static partial class OwnMachine
{
    private const string Exceptions = "no_proxy";

    /// <summary>Holds for calls that begin later, for libraries, and for programs that this one starts.</summary>
    public static void KeepFromProxy()
    {
        var known = Environment.GetEnvironmentVariable(Exceptions) ?? Environment.GetEnvironmentVariable(Exceptions.ToUpperInvariant());
        var all = string.IsNullOrEmpty(known) ? "127.0.0.1,localhost" : known + ",127.0.0.1,localhost";
        Environment.SetEnvironmentVariable(Exceptions, all);
        // On these systems .NET only changes its own copy of the variables, but native libraries read the original.
        if (!OperatingSystem.IsWindows())
            _ = SetOriginal(Exceptions, all, overwrite: 1);
    }

    [LibraryImport("libc", EntryPoint = "setenv", StringMarshalling = StringMarshalling.Utf8)]
    private static partial int SetOriginal(string name, string value, int overwrite);
}
