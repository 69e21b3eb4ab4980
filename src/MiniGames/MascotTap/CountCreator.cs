/*
 * Spawn takes a number from the pool, or creates one if the pool is empty, and sends it flying;
 * Rest puts it back when the flight is over. The pool thus grows only to the most numbers ever in
 * flight together.
 */
using System.Globalization;

namespace Tesmira.MiniGames.ZadovadoduVar;

public enum CountCreateType
{
    Own,
    Others,
}

/// <summary>Numbers that fly off the mascot: one's own taps jump, those of the others rise.</summary>
public sealed class CountCreator : Component
{
    private const float OthersScale = 0.7f;

    [Authored]
    private readonly ObjectTemplate _floatingCount;

    private readonly Stack<SceneObject> _pool = [];

    public void Spawn(int count, CountCreateType type)
    {
        var number = _pool.Count > 0 ? _pool.Pop() : _floatingCount.Create(Owner);
        var text = number.Require<TextGraphic>();
        var group = number.Require<CanvasGroup>();
        text.Text = count.ToString(CultureInfo.InvariantCulture);
        // A pooled number comes back faded out, moved and perhaps scaled for the other type, so
        // all of this is reset.
        group.Alpha = 1;
        number.Active = true;
        number.LocalPosition = Vector3.Zero;
        number.LocalScale = new Vector3(type == CountCreateType.Own ? 1 : OthersScale);
        // The rise takes 2 seconds and its fade fills the last half second, from 1.5 to 2.
        var flight =
            type == CountCreateType.Own
                ? new Sequence().Append(number.JumpTo(new Vector3(App.Random.Range(-120f, 120f), -50, 0), 150, 1, 1)).Insert(0.5f, group.FadeTo(0, 1))
                : new Sequence().Append(number.MoveTo(new Vector3(0, 90, 0), 2)).Insert(1.5f, group.FadeTo(0, 0.5f));
        flight.BoundTo(number).Then(() => Rest(number));
    }

    private void Rest(SceneObject number)
    {
        number.Active = false;
        _pool.Push(number);
    }
}
