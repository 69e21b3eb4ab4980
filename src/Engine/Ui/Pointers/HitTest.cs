using System.Runtime.InteropServices;

namespace Engine;

/// <summary>Finds what lies under a point: the canvases from the front, in each the last element first.</summary>
internal sealed class HitTest(AppHost host)
{
    private static readonly Comparison<Canvas> FrontFirst = static (a, b) => CanvasOrder.Compare(b, a);

    /// <summary>
    /// The canvases still to be searched, as a stack: while those of the screen wait, the search goes through the canvases inside
    /// a texture, or through those of a hit filter that runs its own hit test.
    /// </summary>
    private readonly List<Canvas> _waiting = [];

    private bool _isForWheel;

    public void Collect(Vector2 screenPoint, List<SceneObject> hits)
    {
        if (host.Screen.Side != null && host.Screen.Fit.ToSide(screenPoint) is { X: >= 0 } pixel)
        {
            Enter(host.Screen.Side.Target!, pixel, screenPoint, hits);
            return;
        }
        var first = _waiting.Count;
        foreach (var canvas in host.Scene.Running<Canvas>())
            if (CanvasOrder.IsOnScreen(canvas))
                _waiting.Add(canvas);
        WalkWaiting(first, screenPoint, null, hits);
    }

    /// <summary>The same for a turn of the wheel: what can be scrolled takes it anywhere in its window, also between its rows.</summary>
    public void CollectForWheel(Vector2 screenPoint, List<SceneObject> hits)
    {
        _isForWheel = true;
        try
        {
            Collect(screenPoint, hits);
        }
        finally
        {
            _isForWheel = false;
        }
    }

    /// <param name="first">Index of the first waiting canvas to search.</param>
    /// <param name="point">On the screen.</param>
    /// <param name="ray">For canvases in a texture, which are not seen directly.</param>
    /// <param name="hits">Receives what is found.</param>
    private void WalkWaiting(int first, Vector2 point, ViewRay? ray, List<SceneObject> hits)
    {
        var count = _waiting.Count - first;
        try
        {
            // List.Sort takes only a comparer for a part of the list, and allocates a delegate from it each time.
            CollectionsMarshal.AsSpan(_waiting).Slice(first, count).Sort(FrontFirst);
            for (var i = first; i < first + count; i++)
            {
                var canvas = _waiting[i];
                var view = CanvasView.Of(canvas.Owner);
                var sight = ray ?? view.RayThrough(point);
                if (GroupsTakeTouches(canvas.Owner.Parent) && (!view.InWorld || sight.Reaches(canvas.Owner)))
                    Walk(canvas.Owner, new HitQuery(point, sight, canvas), hits);
            }
        }
        finally
        {
            _waiting.RemoveRange(first, _waiting.Count - first);
        }
    }

    /// <summary>Of everything above a canvas with a layer of its own, only canvas groups affect it, as in drawing.</summary>
    private static bool GroupsTakeTouches(SceneObject? above)
    {
        for (; above != null && above.HasRect; above = above.Parent)
            if (above.Get<CanvasGroup>() is { Running: true, TakesTouches: false })
                return false;
        return true;
    }

    private void Walk(SceneObject element, in HitQuery query, List<SceneObject> hits)
    {
        if (!element.Active || !element.HasRect)
            return;
        var (open, target, image) = Inspect(element, query);
        if (!open)
            return;
        for (var i = element.Children.Count - 1; i >= 0; i--)
            Walk(element.Children[i], query, hits);
        if (target && !Enter(image, query, hits))
            hits.Add(element);
    }

    /// <summary>Passes the point on into the canvas that an image shows; false when it shows none.</summary>
    private bool Enter(TextureImage? image, in HitQuery query, List<SceneObject> hits) =>
        image != null
        && image.Texture != null
        && Enter(image.Texture, CanvasView.ToPixel(image, query.Ray.IntersectPlaneOf(image.Owner)), query.Point, hits);

    private bool Enter(Texture texture, Vector2 pixel, Vector2 point, List<SceneObject> hits)
    {
        var first = _waiting.Count;
        Canvas? shown = null;
        foreach (var canvas in host.Scene.Running<Canvas>())
            if (CanvasView.RootOf(canvas.Owner) is { } root && root.Target == texture && CanvasOrder.SortsForItself(canvas, root))
            {
                shown = root;
                _waiting.Add(canvas);
            }
        if (shown == null)
            return false;
        WalkWaiting(first, point, new CanvasView(shown).RayThroughPixel(pixel), hits);
        return true;
    }

    /// <summary>What the components of one element say about the point.</summary>
    private (bool Open, bool Target, TextureImage? Image) Inspect(SceneObject element, in HitQuery query)
    {
        var target = false;
        TextureImage? image = null;
        foreach (var component in element.GetAll<Component>())
        {
            if (component is Canvas canvas && canvas != query.Canvas && (!canvas.Enabled || canvas.Layer != null || canvas.Target != null))
                return default;
            if (!component.Running)
                continue;
            if (component is CanvasGroup { TakesTouches: false } || (component is Mask or ScrollElement && !Contains(element, query)))
                return default;
            if (component is Element { Resolved: { Displayed: false } or { Visible: false } })
                return default;
            if (component is IHitFilter filter && !filter.Accepts(query.Point))
                return default;
            if (component is Graphic { HitTarget: true })
            {
                target = true;
                image = component as TextureImage ?? image;
            }
            target |= _isForWheel && component is ScrollView { HidesContent: true };
        }
        return (true, target && Contains(element, query), image);
    }

    private static bool Contains(SceneObject element, in HitQuery query)
    {
        var point = query.Ray.IntersectPlaneOf(element);
        var area = element.Rect.Area;
        return (point.X >= area.X && point.Y >= area.Y && point.X <= area.Max.X && point.Y <= area.Max.Y) || IsBesideAndFills(element, query.Point);
    }

    /// <summary>A wide window shows more of the world beside the picture. What fills the picture takes touches there too: pages, dialogs.</summary>
    private static bool IsBesideAndFills(SceneObject element, Vector2 point) =>
        (point.X < 0 || point.Y < 0 || point.X > App.Screen.Width || point.Y > App.Screen.Height) && FillsScreen(element);

    public static bool FillsScreen(SceneObject element)
    {
        const float tolerance = 1;
        var area = element.Rect.OnScreen();
        return area.X <= tolerance
            && area.Y <= tolerance
            && area.Max.X >= App.Screen.Width - tolerance
            && area.Max.Y >= App.Screen.Height - tolerance;
    }

    /// <summary>The point on the screen, the ray from the eye through it, and the canvas that is searched.</summary>
    private readonly record struct HitQuery(Vector2 Point, ViewRay Ray, Canvas Canvas);
}
