using System.Reflection.Metadata;

[assembly: MetadataUpdateHandler(typeof(Tesmira.Workshop.HotReload))]

namespace Tesmira.Workshop;

/// <summary>Hears from "dotnet watch" that saved code runs now.</summary>
internal static class HotReload
{
    /// <summary>On a thread of its own.</summary>
    public static event Action? Updated;

    /// <summary>The runtime calls it by this name.</summary>
    public static void UpdateApplication(Type[]? types)
    {
        if (types?.All(static type => type.Name == "FirstChange") != true)
            Updated?.Invoke();
    }

    /// <summary>
    /// The compiler takes seconds for the first change to a project and a tenth for later ones, so "./run --try" gives all of them a file in
    /// which nobody is interested, and here it changes.
    /// </summary>
    public static void Warm()
    {
        var file = Path.Combine(AppSetup.ContentFolder, "../first-change/FirstChange.cs");
        if (File.Exists(file))
            File.WriteAllText(file, File.ReadAllText(file).Replace("=> 0", "=> 1"));
    }
}
