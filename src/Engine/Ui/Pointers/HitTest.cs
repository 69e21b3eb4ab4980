namespace Engine;

/// <summary>Finds what lies under a point: the canvases from the front, in each the last element first.</summary>
internal sealed class HitTest(AppHost host)
{
    private static readonly Comparison<Canvas> FrontFirst = static (a, b) => CanvasOrder.Compare(b, a);

    private readonly List<Canvas> _canvases = [];

    public void Collect(Vector2 screenPoint, List<SceneObject> hits)
    {
        _canvases.Clear();
        foreach (var canvas in host.Scene.Running<Canvas>())
            if (CanvasOrder.IsOnScreen(canvas))
                _canvases.Add(canvas);
        _canvases.Sort(FrontFirst);

        foreach (var canvas in _canvases)
        {
            var view = CanvasView.Of(canvas.Owner);
            var sight = new Sight(screenPoint, view.LineThrough(screenPoint), canvas);
            if (IsOpen(canvas.Owner.Parent))
                Walk(canvas.Owner, sight, hits);
        }
    }

    /// <summary>Of what is above a canvas that sorts for itself, only the groups count for it, as they do for the eye.</summary>
    private static bool IsOpen(SceneObject? above)
    {
        for (; above != null && above.HasRect; above = above.Parent)
            if (above.Get<CanvasGroup>() is { Running: true, TakesTouches: false })
                return false;
        return true;
    }

    private void Walk(SceneObject element, in Sight sight, List<SceneObject> hits)
    {
        if (!element.Active || !element.HasRect)
            return;
        var (open, target, picture) = Look(element, sight);
        if (!open)
            return;
        for (var i = element.Children.Count - 1; i >= 0; i--)
            Walk(element.Children[i], sight, hits);
        if (target && !Enter(picture, sight, hits))
            hits.Add(element);
    }

    /// <summary>Passes the point on into the canvas that an image shows; false when it shows none.</summary>
    private bool Enter(TextureImage? image, in Sight sight, List<SceneObject> hits)
    {
        if (image == null || image.Texture == null)
            return false;
        foreach (var canvas in host.Scene.Running<Canvas>())
            if (canvas.Target == image.Texture)
            {
                var line = new CanvasView(canvas).LineThroughPixel(CanvasView.ToPixel(image, sight.Line.MeetIn(image.Owner)));
                Walk(canvas.Owner, new Sight(sight.Point, line, canvas), hits);
                return true;
            }
        return false;
    }

    /// <summary>What the components of one element say about the point.</summary>
    private static (bool Open, bool Target, TextureImage? Picture) Look(SceneObject element, in Sight sight)
    {
        var (target, picture) = (false, (TextureImage?)null);
        foreach (var component in element.GetAll<Component>())
        {
            if (component is Canvas canvas && canvas != sight.Canvas && (!canvas.Enabled || canvas.OwnOrder || canvas.Target != null))
                return default;
            if (!component.Running)
                continue;
            if (component is CanvasGroup { TakesTouches: false } || (component is Mask or ScrollElement && !Holds(element, sight)))
                return default;
            if (component is Element { Resolved: { Displayed: false } or { Visible: false } })
                return default;
            if (component is IHitFilter filter && !filter.Accepts(sight.Point))
                return default;
            if (component is Graphic { HitTarget: true })
                (target, picture) = (true, component as TextureImage ?? picture);
        }
        return (true, target && Holds(element, sight), picture);
    }

    private static bool Holds(SceneObject element, in Sight sight)
    {
        var point = sight.Line.MeetIn(element);
        var area = element.Rect.Area;
        return point.X >= area.X && point.Y >= area.Y && point.X <= area.Max.X && point.Y <= area.Max.Y;
    }

    /// <summary>The point, and the line from the eye through it in the canvas that is looked at.</summary>
    private readonly record struct Sight(Vector2 Point, SightLine Line, Canvas Canvas);
}
