namespace Tesmira.Fishing;

public static class CursorBehavior
{
    /// <summary>Lets a pair of arrows move apart and back without end.</summary>
    public static void Tween(SceneObject previous, SceneObject next, float range, float duration)
    {
        Bob(previous.Rect, -range);
        Bob(next.Rect, range);

        void Bob(AnchoredRect arrow, float by) =>
            arrow.MoveTo(arrow.Position + new Vector2(by, 0), duration).With(Ease.InOutSine).Repeat(-1, backAndForth: true);
    }
}
