namespace Tesmira.Worlds;

/// <summary>Fades what is in the way, and shows it again a while after that.</summary>
public sealed class FadedThings
{
    public const float SecondsToFade = 0.2f;

    /// <summary>A thing stays faded for so long after it was last in the way, or a row of posts would flicker when somebody walks behind it.</summary>
    private const float SecondsToStay = 1;

    /// <summary>Or until the view has turned on by so much: things are expected to be where one looks.</summary>
    private const float DegreesToStay = 90;

    private static readonly NameHash BareArea = "_BareArea";

    /// <summary>The renderers, canvases and riders that have faded, and when they were last in the way, by <see cref="Now"/>.</summary>
    private readonly Dictionary<Component, double> _faded = [];

    private Quaternion _view = Quaternion.Identity;
    private double _degreesTurned;

    public bool IsEmpty => _faded.Count == 0;

    /// <summary>In seconds, which pass more quickly while the view turns.</summary>
    private double Now => App.Time.Now + _degreesTurned * SecondsToStay / DegreesToStay;

    /// <summary>Whether the user sees through it now.</summary>
    public static bool HasFaded(Renderer part) => part.Opacity < 0.5f;

    public bool Contains(WorldPlayer rider) => _faded.ContainsKey(rider);

    public bool Contains(SceneObject thing) => thing.GetAllBelow<MeshRenderer>().Any(_faded.ContainsKey);

    /// <summary>Call it at each look, before anything fades.</summary>
    public void TurnTo(Quaternion view)
    {
        _degreesTurned += _view.AngleTo(view);
        _view = view;
    }

    /// <summary>Call it at each look at which the thing is in the way.</summary>
    public void Fade(SceneObject thing)
    {
        // What a lamp shows only while it is on, too, or it would appear right before the camera when somebody switches it.
        foreach (var renderer in thing.GetAllBelow<Renderer>(inactiveToo: true))
            Fade(renderer);
        foreach (var canvas in thing.GetAllBelow<Canvas>())
            Fade(canvas);
    }

    /// <param name="part">A renderer or a canvas. A rider is hidden by whoever asks <see cref="ClearView.Hides"/>.</param>
    public void Fade(Component part)
    {
        var isNew = !_faded.ContainsKey(part);
        _faded[part] = Now;
        if (!isNew)
            return;
        Blend(part, isFaded: true);
        ShadeGround(part);
    }

    /// <summary>It comes back with the next <see cref="ShowOthers"/>.</summary>
    public void HurryBack(SceneObject thing)
    {
        foreach (var renderer in thing.GetAllBelow<Renderer>(inactiveToo: true))
            if (_faded.ContainsKey(renderer))
                _faded[renderer] = double.NegativeInfinity;
    }

    /// <summary>Shows again what hasn't been in the way for a while.</summary>
    public void ShowOthers() => ShowAgain(Now - SecondsToStay);

    public void ShowAll() => ShowAgain(double.PositiveInfinity);

    /// <param name="before">When it was last in the way.</param>
    private void ShowAgain(double before)
    {
        foreach (var (part, lastInTheWay) in _faded)
        {
            if (lastInTheWay >= before)
                continue;
            _faded.Remove(part);
            if (part == null)
                continue;
            Blend(part, isFaded: false);
            ShadeGround(part);
        }
    }

    /// <summary>A model's ground is painted with the shade of what stands on it. Where that has faded, it would be a dark stain.</summary>
    private void ShadeGround(Component part)
    {
        if (part is not MeshRenderer || part.Owner.Parent?.Parent is not { } model)
            return;
        var bare = default(Bounds);
        foreach (var other in _faded.Keys)
            if (other is MeshRenderer faded && faded.Owner.Parent?.Parent == model)
                bare = bare == default ? faded.Bounds : bare.With(faded.Bounds);
        foreach (var child in model.Children)
            if (child.Get<MeshRenderer>() is { } ground)
                ground.OwnValues().Set(BareArea, new Vector4(bare.Min.X, bare.Min.Z, bare.Max.X, bare.Max.Z));
    }

    private static void Blend(Component part, bool isFaded)
    {
        if (part is WorldPlayer)
            return;
        part.KillTweens();
        var opacity = isFaded ? 0 : 1;
        if (part is Renderer renderer)
        {
            Tween.Value(renderer.Opacity, opacity, SecondsToFade, now => renderer.Opacity = now).With(Ease.Linear).BoundTo(part);
            return;
        }
        var group = part.Owner.GetOrAdd<CanvasGroup>();
        group.TakesTouches = !isFaded;
        Tween.Value(group.Alpha, opacity, SecondsToFade, now => group.Alpha = now).With(Ease.Linear).BoundTo(part);
    }
}
