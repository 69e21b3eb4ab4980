namespace Engine;

/// <summary>Sorts canvases from back to front, for drawing and for hit tests.</summary>
internal static class CanvasOrder
{
    /// <summary>True for a canvas with a layer of its own that is shown directly on the screen, where fingers can reach it.</summary>
    public static bool IsOnScreen(Canvas canvas)
    {
        if (CanvasView.RootOf(canvas.Owner) is not { } root || root.Target != null || !SortsForItself(canvas, root))
            return false;
        var camera = CameraOf(root);
        return camera == null ? root.Place != CanvasPlace.World : camera.Running && camera.Target == null;
    }

    /// <summary>True for a canvas with a layer of its own: the root, or one that names its layer. Without a running root, none is drawn.</summary>
    public static bool SortsForItself(Canvas canvas, Canvas root) => root.Running && (canvas == root || canvas.Layer != null);

    /// <summary>Negative when the first canvas lies behind the second.</summary>
    public static int Compare(Canvas first, Canvas second)
    {
        var a = CanvasView.RootOf(first.Owner)!;
        var b = CanvasView.RootOf(second.Owner)!;
        // A canvas that draws into a texture lies behind all canvases inside it.
        if (a == b && a.Target != null && (first == a || second == a))
            return (second == a).CompareTo(first == a);
        var firstDepth = DepthOf(a);
        var secondDepth = DepthOf(b);
        if (firstDepth != secondDepth)
            return firstDepth.CompareTo(secondDepth);
        var placeOrder = (a.Place == CanvasPlace.World ? 0 : 1) - (b.Place == CanvasPlace.World ? 0 : 1);
        if (placeOrder != 0)
            return placeOrder;
        if (CompareLayers(first, second) is var layers and not 0)
            return layers;
        return a != b && a.Place == CanvasPlace.World ? DistanceOf(b).CompareTo(DistanceOf(a)) : SceneObject.CompareOrder(first.Owner, second.Owner);
    }

    /// <summary>The same by layer and order only: 0 leaves the decision to the scene tree.</summary>
    public static int CompareLayers(Canvas first, Canvas second)
    {
        var layers = (first.Layer ?? UiLayer.Window) - (second.Layer ?? UiLayer.Window);
        return layers != 0 ? layers : first.Order.CompareTo(second.Order);
    }

    /// <summary>Whether the first of two elements is drawn over the second where they overlap.</summary>
    public static bool IsInFront(SceneObject element, SceneObject other)
    {
        var canvas = SortingCanvasOf(element)!;
        var otherCanvas = SortingCanvasOf(other)!;
        return canvas == otherCanvas ? SceneObject.CompareOrder(element, other) > 0 : Compare(canvas, otherCanvas) > 0;
    }

    /// <summary>The nearest canvas that is sorted for itself; null for an object that isn't on the screen.</summary>
    public static Canvas? SortingCanvasOf(SceneObject element)
    {
        var root = CanvasView.RootOf(element);
        for (var above = element; above != null; above = above.Parent)
            if (above.Get<Canvas>() is { } canvas && (canvas.Layer != null || canvas == root))
                return canvas;
        return null;
    }

    /// <summary>The camera without which the canvas is not seen; null for one that lies over the screen.</summary>
    private static Camera? CameraOf(Canvas root) => root.Place == CanvasPlace.World ? new CanvasView(root).ViewCamera : root.FlatCamera;

    private static float DepthOf(Canvas root) => CameraOf(root) is var camera && camera != null ? camera.Depth : float.PositiveInfinity;

    private static float DistanceOf(Canvas root) =>
        CameraOf(root) is var camera && camera != null ? Vector3.Distance(camera.Owner.Position, root.Owner.Position) : 0;
}
