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
        if (types is not [{ Name: "FirstChange" }])
            Updated?.Invoke();
    }

    /// <summary>
    /// The compiler takes seconds for its first change and a tenth for later ones, so "./run --try" leaves it a file in which nobody is
    /// interested, and here it changes.
    /// </summary>
    public static void Warm()
    {
        var file = Path.Combine(AppSetup.ContentFolder, "../FirstChange.cs");
        if (File.Exists(file))
            File.WriteAllText(file, File.ReadAllText(file).Replace("=> 0", "=> 1"));
    }
}
