using System.Reflection.Metadata;

[assembly: MetadataUpdateHandler(typeof(Tesmira.Workshop.HotReload))]

namespace Tesmira.Workshop;

/// <summary>Called by "dotnet watch" when saved code has been applied.</summary>
internal static class HotReload
{
    /// <summary>Raised on a thread of its own.</summary>
    public static event Action? Updated;

    private static string FirstChange => Path.Combine(AppSetup.ContentFolder, "../first-change/FirstChange.cs");

    /// <summary>The runtime calls it by this name.</summary>
    public static void UpdateApplication(Type[]? types)
    {
        Change("=> 1", "=> 0");
        if (types?.All(static type => type.Name == nameof(FirstChange)) != true)
            Updated?.Invoke();
    }

    /// <summary>
    /// The compiler takes seconds for the first change to a project and a tenth of a second for later ones, so "./run --try" gives all of them an
    /// unused file, which is changed here before the user changes anything, and then changed back.
    /// </summary>
    public static void Warm() => Change("=> 0", "=> 1");

    private static void Change(string before, string after)
    {
        var code = File.Exists(FirstChange) ? File.ReadAllText(FirstChange) : "";
        if (!code.Contains(before))
            return;
        File.WriteAllText(FirstChange, code.Replace(before, after));
        // If it looked new, the next start would compile every project again.
        File.SetLastWriteTimeUtc(FirstChange, DateTime.UnixEpoch);
    }
}
