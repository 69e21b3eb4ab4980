namespace Engine;

/// <summary>Which canvas is in front of which, for whoever draws or touches them.</summary>
internal static class CanvasOrder
{
    /// <summary>True for one that draws for itself on the screen, where fingers can reach it.</summary>
    public static bool IsOnScreen(Canvas canvas)
    {
        if (CanvasView.RootOf(canvas.Owner) is not { } root || root.Target != null || !SortsForItself(canvas, root))
            return false;
        var camera = CameraOf(root);
        return camera == null ? root.Place != CanvasPlace.World : camera.Running && camera.Target == null;
    }

    /// <summary>True for one with a layer of its own. Without the canvas around it, there is none.</summary>
    public static bool SortsForItself(Canvas canvas, Canvas root) => root.Running && (canvas == root || canvas.OwnOrder);

    /// <summary>Negative when the first canvas lies behind the second.</summary>
    public static int Compare(Canvas first, Canvas second)
    {
        var a = CanvasView.RootOf(first.Owner)!;
        var b = CanvasView.RootOf(second.Owner)!;
        // In a texture, all others lie over the canvas that has it.
        if (a == b && a.Target != null && (first == a || second == a))
            return (second == a).CompareTo(first == a);
        var front = DepthOf(a);
        var back = DepthOf(b);
        if (front != back)
            return front.CompareTo(back);
        var world = (a.Place == CanvasPlace.World ? 0 : 1) - (b.Place == CanvasPlace.World ? 0 : 1);
        if (world != 0)
            return world;
        if (first.Order != second.Order)
            return first.Order.CompareTo(second.Order);
        return a != b && a.Place == CanvasPlace.World ? DistanceOf(b).CompareTo(DistanceOf(a)) : SceneObject.CompareOrder(first.Owner, second.Owner);
    }

    /// <summary>The camera without which the canvas is not seen; null for one that lies over the screen.</summary>
    private static Camera? CameraOf(Canvas root) => root.Place == CanvasPlace.World ? new CanvasView(root).Eye : root.FlatCamera;

    private static float DepthOf(Canvas root) => CameraOf(root) is var camera && camera != null ? camera.Depth : float.PositiveInfinity;

    private static float DistanceOf(Canvas root) =>
        CameraOf(root) is var camera && camera != null ? Vector3.Distance(camera.Owner.Position, root.Owner.Position) : 0;
}
