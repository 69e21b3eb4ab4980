using System.Reflection.Metadata;

[assembly: MetadataUpdateHandler(typeof(Tesmira.Workshop.HotReload))]

namespace Tesmira.Workshop;

/// <summary>Hears from "dotnet watch" that saved code runs now.</summary>
internal static class HotReload
{
    /// <summary>On a thread of its own.</summary>
    public static event Action? Updated;

    /// <summary>The runtime calls it by this name.</summary>
    public static void UpdateApplication(Type[]? _) => Updated?.Invoke();
}
