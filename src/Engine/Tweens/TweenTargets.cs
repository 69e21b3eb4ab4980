namespace Engine;

/// <summary>The usual targets; every tween is bound to the object that it changes.</summary>
public static class TweenTargets
{
    /// <summary>Kills every tween that is bound to exactly this object or component.</summary>
    public static void KillTweens(this EngineObject owner) => throw null!;

    public static Tween FadeTo(this CanvasGroup group, float alpha, float seconds) => throw null!;

    /// <summary>The graphic's own alpha, a factor beside its colour.</summary>
    public static Tween FadeTo(this Graphic graphic, float alpha, float seconds) => throw null!;

    public static Tween ColorTo(this Graphic graphic, Color color, float seconds) => throw null!;

    public static Tween MoveTo(this SceneObject target, Vector3 localPosition, float seconds) => throw null!;

    public static Tween MoveTo(this AnchoredRect rect, Vector2 position, float seconds) => throw null!;

    /// <summary>Moves along a smooth curve through the points.</summary>
    public static Tween MoveThrough(this SceneObject target, IReadOnlyList<Vector3> localPoints, float seconds) => throw null!;

    /// <summary>Turns by the angles, also beyond a full turn.</summary>
    public static Tween TurnBy(this SceneObject target, Vector3 degrees, float seconds) => throw null!;

    public static Tween ScaleTo(this SceneObject target, Vector3 scale, float seconds) => throw null!;

    /// <summary>Swings the scale by this much and back.</summary>
    public static Tween PunchScale(this SceneObject target, Vector3 amount, float seconds, int swings = 10, float elasticity = 1) => throw null!;

    public static Tween JumpTo(this SceneObject target, Vector3 localPosition, float height, int jumps, float seconds) => throw null!;

    /// <summary>Shows the text letter by letter; tags stay whole.</summary>
    public static Tween Type(this TextGraphic graphic, string text, float seconds) => throw null!;
}
