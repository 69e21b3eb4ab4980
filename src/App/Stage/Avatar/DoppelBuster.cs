namespace Tesmira.Features;

/// <summary>Removes avatars and backgrounds that were left at the top of the scene.</summary>
public static class DoppelBuster
{
    public static void CleanStrayAvatars()
    {
        foreach (var root in App.Scene.Roots.ToArray())
            DestroyCharacterViewAndBackgrounds(root);
    }

    /// <summary>True when it was one.</summary>
    public static bool DestroyCharacterViewAndBackgrounds(SceneObject root)
    {
        // The stage's own background hangs below its window, and a character destroys its materials by itself.
        if (root.Name.EndsWith("Background", StringComparison.Ordinal) || root.Name.EndsWith("Floor", StringComparison.Ordinal))
            root.GetAllBelow<Renderer>(inactiveToo: true)
                .SelectMany(static renderer => renderer.Materials)
                .ToList()
                .ForEach(static material => material.Destroy());
        else if (root.Get<CharacterView>() is null)
            return false;
        root.Destroy();
        return true;
    }

    /// <summary>The scene's objects down to three levels below the top, one a line.</summary>
    public static string GetHierarchy() => string.Concat(App.Scene.Roots.Select(static root => Lines(root, 0)));

    private static string Lines(SceneObject node, int depth) =>
        $"{new string(' ', depth)}{node.Name}\n{(depth < 3 ? string.Concat(node.Children.Select(child => Lines(child, depth + 1))) : "")}";
}
