using System.Runtime.InteropServices;

namespace Engine;

/// <summary>
/// Excludes this machine from the proxy. Where a company or a university sets one by environment variables, calls to servers on this machine
/// would go there too, with the session that they carry, and the proxy can't reach those servers.
/// </summary>
internal static partial class ProxyBypass
{
    private const string NoProxyVariable = "no_proxy";

    /// <summary>Applies to calls that begin later, to libraries, and to programs that this one starts.</summary>
    public static void AddLocalhost()
    {
        var known = Environment.GetEnvironmentVariable(NoProxyVariable) ?? Environment.GetEnvironmentVariable(NoProxyVariable.ToUpperInvariant());
        var all = string.IsNullOrEmpty(known) ? "127.0.0.1,localhost" : known + ",127.0.0.1,localhost";
        Environment.SetEnvironmentVariable(NoProxyVariable, all);
        // On these systems .NET only changes its own copy of the variables, but native libraries read the original.
        if (!OperatingSystem.IsWindows())
            _ = SetOriginal(NoProxyVariable, all, overwrite: 1);
    }

    [LibraryImport("libc", EntryPoint = "setenv", StringMarshalling = StringMarshalling.Utf8)]
    private static partial int SetOriginal(string name, string value, int overwrite);
}
