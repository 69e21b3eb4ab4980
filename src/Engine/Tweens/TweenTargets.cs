namespace Engine;

/// <summary>The usual targets; every tween is bound to the object that it changes.</summary>
public static class TweenTargets
{
    /// <summary>Kills every tween that is bound to exactly this object or component.</summary>
    public static void KillTweens(this EngineObject owner) => AppHost.Current.Tweens.KillBoundTo(owner);

    public static Tween FadeTo(this CanvasGroup group, float alpha, float seconds) =>
        Tween.To(() => group.Alpha, value => group.Alpha = value, alpha, seconds).BoundTo(group);

    /// <summary>Fades the graphic's own alpha, which its colour is multiplied with.</summary>
    public static Tween FadeTo(this Graphic graphic, float alpha, float seconds) =>
        Tween.To(() => graphic.Alpha, value => graphic.Alpha = value, alpha, seconds).BoundTo(graphic);

    public static Tween ColorTo(this Graphic graphic, Color color, float seconds) =>
        Tween.To(() => graphic.Color, value => graphic.Color = value, color, seconds).BoundTo(graphic);

    public static Tween MoveTo(this SceneObject target, Vector3 localPosition, float seconds) =>
        Tween.To(() => target.LocalPosition, value => target.LocalPosition = value, localPosition, seconds).BoundTo(target);

    public static Tween MoveTo(this AnchoredRect rect, Vector2 position, float seconds) =>
        Tween.To(() => rect.Position, value => rect.Position = value, position, seconds).BoundTo(rect.Owner);

    /// <summary>Moves along a smooth curve through the points.</summary>
    public static Tween MoveThrough(this SceneObject target, IReadOnlyList<Vector3> localPoints, float seconds)
    {
        Vector3[] path = [default, .. localPoints];
        return new TweenFrom<Vector3>(() => target.LocalPosition, Move, seconds).BoundTo(target);

        void Move(Vector3 from, float progress)
        {
            path[0] = from;
            target.LocalPosition = CatmullRom.At(path, progress);
        }
    }

    public static Tween ScaleTo(this SceneObject target, Vector3 scale, float seconds) =>
        Tween.To(() => target.LocalScale, value => target.LocalScale = value, scale, seconds).BoundTo(target);

    /// <summary>
    /// Swings the scale by this much and back, less each time. The number of swings is per second, with at least one there
    /// and back; with elasticity 0 it never swings to the other side.
    /// </summary>
    public static Tween PunchScale(this SceneObject target, Vector3 amount, float seconds, int swings = 10, float elasticity = 1)
    {
        var punch = new Punch((int)(swings * seconds), elasticity);
        return new TweenFrom<Vector3>(() => target.LocalScale, (from, progress) => target.LocalScale = from + amount * punch.At(progress), seconds)
            .With(Ease.Linear)
            .BoundTo(target);
    }

    /// <summary>Moves there in jumps of this height.</summary>
    public static Tween JumpTo(this SceneObject target, Vector3 localPosition, float height, int jumps, float seconds)
    {
        return new TweenFrom<Vector3>(() => target.LocalPosition, Jump, seconds).With(Ease.Linear).BoundTo(target);

        void Jump(Vector3 from, float progress)
        {
            var part = progress * Math.Max(jumps, 1) % 1;
            target.LocalPosition = Vector3.Lerp(from, localPosition, progress) + Vector3.UnitY * (height * 4 * part * (1 - part));
        }
    }

    /// <summary>Shows the text letter by letter; tags stay whole.</summary>
    public static Tween Type(this TextGraphic graphic, string text, float seconds)
    {
        return new TweenFrom<int>(Start, (count, progress) => graphic.VisibleCharacters = progress < 1 ? (int)(count * progress) : -1, seconds)
            .With(Ease.Linear)
            .BoundTo(graphic);

        int Start()
        {
            graphic.Text = text;
            return graphic.Layout.Characters.Length;
        }
    }
}
