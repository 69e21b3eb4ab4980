using System.Reflection.Metadata;

[assembly: MetadataUpdateHandler(typeof(Tesmira.Workshop.HotReload))]

namespace Tesmira.Workshop;

/// <summary>Called by "dotnet watch" when saved code has been applied.</summary>
internal static class HotReload
{
    /// <summary>Raised on a thread of its own.</summary>
    public static event Action? Updated;

    /// <summary>The runtime calls it by this name.</summary>
    public static void UpdateApplication(Type[]? types)
    {
        if (types?.All(static type => type.Name == "FirstChange") != true)
            Updated?.Invoke();
    }

    /// <summary>
    /// The compiler takes seconds for the first change to a project and a tenth of a second for later ones, so "./run --try" gives all of them an
    /// unused file, which is changed here before the user changes anything.
    /// </summary>
    public static void Warm()
    {
        var file = Path.Combine(AppSetup.ContentFolder, "../first-change/FirstChange.cs");
        if (File.Exists(file))
            File.WriteAllText(file, File.ReadAllText(file).Replace("=> 0", "=> 1"));
    }
}
