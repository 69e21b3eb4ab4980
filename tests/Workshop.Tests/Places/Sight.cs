using System.Numerics;

namespace Tesmira.Workshop;

/// <summary>What a user sees of the interface at a moment, and which of it they can touch.</summary>
internal sealed class Sight
{
    /// <summary>Where a text is looked at, as fractions of its width.</summary>
    private static readonly float[] TextPoints = [0.1f, 0.3f, 0.5f, 0.7f, 0.9f];

    private const float LetterHeight = 0.6f;

    /// <summary>Hints, which come and go by themselves, as the arrow that points to a friend.</summary>
    private static readonly string[] Hints = ["Bubble", "Marker", "Pending", "TurnButton", "TutorialCloseButton"];

    /// <summary>
    /// All but what comes by itself: the host's toasts, which for some seconds lie over whatever is there, and the note that somebody waits to join,
    /// which may come behind it.
    /// </summary>
    private readonly IReadOnlyList<DrawnGraphic> _drawn = [.. DrawnGraphic.FindAll().Where(static drawn => !ComesByItself(drawn.Graphic.Owner))];

    private readonly HashSet<Graphic> _graphics;

    private Sight(SceneObject[] controls)
    {
        Controls = controls;
        _graphics = [.. _drawn.Select(static drawn => drawn.Graphic)];
    }

    /// <summary>The controls that a tap reaches.</summary>
    public IReadOnlyList<SceneObject> Controls { get; }

    public IEnumerable<string> ControlNames => Controls.Select(static control => control.Name).Except(Hints);

    /// <summary>Looks when the program has come to rest.</summary>
    public static async Task<Sight> LookAsync(IdleDetector idle) => new(await idle.WaitAsync());

    /// <summary>Controls that have come since then.</summary>
    public IEnumerable<SceneObject> ControlsSince(Sight before) => Controls.Where(control => !before.Controls.Contains(control));

    /// <summary>Whether the user is where they were then.</summary>
    public bool HasSameControls(Sight other) => ControlNames.ToHashSet().SetEquals(other.ControlNames);

    /// <summary>Whether nothing at all has changed.</summary>
    public bool IsSame(Sight other) => Controls.SequenceEqual(other.Controls);

    /// <summary>What is wrong with all that has come since then; with everything, if there was nothing before.</summary>
    public IEnumerable<string> FindFaults(Sight? before) =>
        FindCoveredTexts(before).Concat(FindCoveredControls(before)).Concat(before is null ? [] : FindAnsweringThrough(before)).Distinct();

    /// <summary>Faces that something hides all the time.</summary>
    public IEnumerable<string> FindCoveredFaces() =>
        StageSteps
            .FindFaces()
            .Select(face => _drawn.LastOrDefault(drawn => drawn.Hides && drawn.Area.Contains(face)))
            .OfType<DrawnGraphic>()
            .Where(static front => !IsFilmed(front.Graphic.Owner))
            .Select(static cover => $"A face is covered by {NameOf(cover)}");

    /// <summary>Whether the keys that walk still do so behind what covers the stick. Where a wide window hides the stick, the chat has its place.</summary>
    public static async Task<bool> WalksBehindAsync()
    {
        if (
            App.Scene.Get<Joystick>() is not { } stick
            || !AppDriver.Shows(stick.Name)
            || HitAt(Desktop.Controls.MiddleOf(stick.Owner))?.IsBelow(stick.Owner) == true
        )
            return false;
        await AppDriver.PressAsync(Key.Up);
        return stick.Direction != Vector2.Zero;
    }

    private bool IsNew(Graphic graphic, Sight? before) => before is null || !before._graphics.Contains(graphic);

    private IEnumerable<string> FindCoveredTexts(Sight? before)
    {
        foreach (var text in _drawn.Where(drawn => drawn is { Text.Length: > 0, IsCut: false } && IsNew(drawn.Graphic, before)))
        {
            if (
                TextPoints.Select(part => FindOver(text, PointIn(text.Area, part), before)).FirstOrDefault(static found => found != null) is { } cover
            )
                yield return $"\"{text.Text.ReplaceLineEndings(" ")}\" is covered by {NameOf(cover)}";
        }
    }

    /// <summary>What makes a text unreadable there: something of others in front of it, or their text right behind it.</summary>
    private DrawnGraphic? FindOver(DrawnGraphic text, Vector2 point, Sight? before)
    {
        DrawnGraphic? behind = null;
        foreach (var other in _drawn.Where(other => other != text && IsDrawnAt(other, point)))
        {
            if (other.IsInFrontOf(text))
            {
                // Behind a picture or a page, one doesn't even know of the text.
                if (before is null)
                    return other.Text.Length > 0 ? other : null;
                if (!IsNew(other.Graphic, before))
                    return other;
            }
            else if (behind is null || other.IsInFrontOf(behind))
                behind = other;
        }
        return behind is { Text.Length: > 0 } && (before is null || !IsNew(behind.Graphic, before)) ? behind : null;
    }

    /// <summary>Whether it hides what is at the point. Letters fill only the middle of a text's area.</summary>
    private static bool IsDrawnAt(DrawnGraphic drawn, Vector2 point) =>
        drawn.Area.Contains(point)
        && (drawn.Text.Length > 0 ? MathF.Abs(point.Y - drawn.Area.Center.Y) < drawn.Area.Height * LetterHeight / 2 : drawn.Hides);

    private IEnumerable<string> FindCoveredControls(Sight? before) =>
        from drawn in _drawn
        where IsNew(drawn.Graphic, before)
        let control = drawn.Graphic.Owner.Get<Control>()
        where control is { CanInteract: true } && HitAt(drawn.Area.Center) is var hit && hit != null
        let hit = HitAt(drawn.Area.Center)
        where !hit.IsBelow(control.Owner) && !control.Owner.IsBelow(hit) && hit.GetAll<Graphic>().All(graphic => !IsNew(graphic, before))
        select $"{control.Name} can't be tapped for {hit.Name}";

    /// <summary>Controls that lie behind what has opened, and still take taps.</summary>
    private IEnumerable<string> FindAnsweringThrough(Sight before) =>
        from control in before.Controls
        where control.ActiveInScene && HitAt(Desktop.Controls.MiddleOf(control)) is { } hit && hit.IsBelow(control)
        let middle = Desktop.Controls.MiddleOf(control)
        let own = _drawn.LastOrDefault(drawn => drawn.Graphic.Owner.IsBelow(control))
        where own != null
        let cover = _drawn.FirstOrDefault(drawn =>
            drawn.Hides && IsNew(drawn.Graphic, before) && drawn.Area.Contains(middle) && drawn.IsInFrontOf(own)
        )
        where cover != null
        select $"{control.Name} takes taps through {NameOf(cover)}";

    private static bool ComesByItself(SceneObject element) =>
        element.Name is "Toast" or "Pending" || (element.Parent is { } parent && ComesByItself(parent));

    /// <summary>What a camera films, such as a member of a call, shows the faces that are found there.</summary>
    private static bool IsFilmed(SceneObject picture) =>
        picture.Get<TextureImage>() is { Texture: { } film } && App.Scene.GetAll<Camera>().Any(camera => camera.Target == film);

    private static Vector2 PointIn(Rect area, float part) => new(area.X + area.Width * part, area.Center.Y);

    private static SceneObject? HitAt(Vector2 point)
    {
        var hits = new List<SceneObject>();
        App.Ui.Hit(point, hits);
        return hits.FirstOrDefault();
    }

    private static string NameOf(DrawnGraphic drawn) =>
        drawn.Text.Length > 0 ? $"\"{drawn.Text.ReplaceLineEndings(" ")}\"" : $"{drawn.Graphic.Owner.Parent?.Name}/{drawn.Graphic.Name}";
}
