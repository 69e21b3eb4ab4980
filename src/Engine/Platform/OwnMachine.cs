using System.Runtime.InteropServices;

namespace Engine;

/// <summary>
/// Where a company or a university has a proxy, the system's variables send every call there: also those to servers on this machine, which
/// the proxy cannot reach, with the session that they carry.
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
        // There .NET has a copy of the variables, and libraries look into the original.
        if (!OperatingSystem.IsWindows())
            _ = SetOriginal(Exceptions, all, overwrite: 1);
    }

    [LibraryImport("libc", EntryPoint = "setenv", StringMarshalling = StringMarshalling.Utf8)]
    private static partial int SetOriginal(string name, string value, int overwrite);
}
