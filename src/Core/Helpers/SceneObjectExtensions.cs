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
}
