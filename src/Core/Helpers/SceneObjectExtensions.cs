namespace Tesmira.Core;

public static class SceneObjectExtensions
{
    /// <summary>The component of this type, added if the object has none yet.</summary>
    public static T GetOrAdd<T>(this SceneObject self)
        where T : Component => self.Get<T>() ?? self.Add<T>();

    /// <summary>Puts the whole tree on the layer.</summary>
    public static void SetLayerRecursively(this SceneObject self, int layer)
    {
        foreach (var part in self.SelfAndBelow())
            part.Layer = layer;
    }

    /// <summary>The same, but gifts keep the layers that they are drawn with.</summary>
    public static void SetLayerRecursivelyIgnoreGift(this SceneObject self, int layer)
    {
        foreach (var part in self.SelfAndBelow())
            if (part.Layer is not (LayerValue.GiftLayer or LayerValue.GiftOnlyLayer))
                part.Layer = layer;
    }

    public static void DestroyChildren(this SceneObject parent)
    {
        foreach (var child in parent.Children.ToArray())
            child.Destroy();
    }

    /// <summary>The first object of this name, from the root itself down.</summary>
    public static SceneObject? FindDeep(this SceneObject root, string name, bool includeInactive = false) =>
        root.FindDeep(found => found == name, includeInactive);

    public static SceneObject? FindDeep(this SceneObject root, Func<string, bool> condition, bool includeInactive = false) =>
        root.SelfAndBelow().FirstOrDefault(part => (includeInactive || part.ActiveInScene) && condition(part.Name));

    /// <summary>The names from the scene's root down, as "A/B/C".</summary>
    public static string GetFullPath(this SceneObject self) => self.Parent == null ? self.Name : $"{self.Parent.GetFullPath()}/{self.Name}";

    /// <summary>Lets the element fill its parent.</summary>
    public static void SetAnchorStretch(this AnchoredRect rect)
    {
        rect.AnchorMin = Vector2.Zero;
        rect.AnchorMax = Vector2.One;
        rect.OffsetMin = Vector2.Zero;
        rect.OffsetMax = Vector2.Zero;
    }

    /// <summary>Plays the state and waits for the end of its first run.</summary>
    public static Task PlayAndWaitFinishedAsync(
        this Animator animator,
        NameHash state,
        int layer = 0,
        float normalizedTime = 0,
        CancellationToken cancellationToken = default
    )
    {
        animator.Play(state, layer, normalizedTime);
        return App.Frame.Until(() => animator == null || animator.State(layer).NormalizedTime >= 1, cancellationToken);
    }
}
