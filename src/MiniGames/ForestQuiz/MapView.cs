/*
 * Plays the walk from one stage marker to the next as a single chain of awaited steps.
 * PlayAnimationAsync resets what the last run left, fades in, swaps the map in behind a flash,
 * draws the path, moves the icons and lights up the new marker, then leaves in reverse. The order
 * matters, since the steps share the same scene objects, and cancelling ends the chain at the step
 * it has reached.
 */
namespace Tesmira.MiniGames.ZireZarudi;

/// <summary>Between two stages: a dotted path is drawn, and the players hop along it. It takes five seconds.</summary>
public sealed class MapView : Component
{
    private const float DotAnimationDuration = 1;
    private const float PlayersAnimationDuration = 1.5f;
    private const int Hops = 5;
    private static readonly Color StageColor = new(0.23529412f, 0.23529412f, 0.23529412f);

    [Authored]
    private readonly SceneObject _mapRoot;

    [Authored]
    private readonly SceneObject _overlap;

    [Authored]
    private readonly SceneObject _iconsRoot;

    [Authored("Step")]
    private readonly List<SceneObject> _dots = [];

    [Authored("Walker")]
    private readonly List<PlayerIcon> _icons = [];

    /// <summary>The five stages and the goal. Each has a label, until it is reached.</summary>
    [Authored("Marker")]
    private readonly List<Image> _markers = [];

    /// <summary>
    /// Both stages must be valid indexes into the markers. Icons without a player get null, and
    /// players beyond the number of icons aren't shown. The steps add up to 0.3 + 0.3 + 1 + 1.5 +
    /// 0.3 + 1 + 0.3 + 0.3 = 5 seconds.
    /// </summary>
    public async Task PlayAnimationAsync(int current, int next, IReadOnlyList<Person> players, CancellationToken cancel)
    {
        using var shown = Owner.ShowUntilDisposed();
        var from = _markers[current].Owner.Rect.Position;
        var to = _markers[next].Owner.Rect.Position;
        _mapRoot.Active = false;
        _overlap.Active = false;
        _iconsRoot.Rect.Position = from;
        _dots.ForEach(static dot => dot.Active = false);
        // The next stage keeps its dark colour and label here; both change only when the walk has
        // arrived.
        foreach (var (stage, marker) in _markers.Index())
        {
            marker.Color = stage <= current ? Color.White : StageColor;
            marker.Owner.Children[0].Active = stage > current;
        }
        foreach (var (index, icon) in _icons.Index())
            icon.Show(players.ElementAtOrDefault(index));

        await Owner.FadeAsync(0, 1, 0.3f, cancel);
        await FlashAsync(showsMap: true, cancel);
        await DrawPathAsync(from, to, cancel);
        await Tween.Value(0, 1, PlayersAnimationDuration, Walk).With(Ease.Linear).BoundTo(this).Finished(cancel);
        _markers[next].Owner.Children[0].Active = false;
        await _markers[next].ColorTo(Color.White, 0.3f).Finished(cancel);
        await App.Frame.Delay(1, cancel);
        await FlashAsync(showsMap: false, cancel);
        await Owner.FadeAsync(1, 0, 0.3f, cancel);

        // The absolute sine makes five arcs of height 10 and is zero at both ends, so the icons
        // start and land on the markers. At part 0.1 they are at the top of the first hop.
        void Walk(float part) =>
            _iconsRoot.Rect.Position = Vector2.Lerp(from, to, part) + new Vector2(0, 10 * MathF.Abs(MathF.Sin(part * Hops * MathF.PI)));
    }

    private async Task FlashAsync(bool showsMap, CancellationToken cancel)
    {
        // The map is switched while the overlap is at its densest, which softens the jump.
        await _overlap.FadeAsync(0, 0.8f, 0.15f, cancel);
        _mapRoot.Active = showsMap;
        await _overlap.FadeAsync(0.8f, 0, 0.15f, cancel);
    }

    /// <summary>The dots appear one after another, and disappear in the same order.</summary>
    private Task DrawPathAsync(Vector2 from, Vector2 to, CancellationToken cancel)
    {
        var distance = Vector2.Distance(from, to);
        // Normalizing a zero vector would give NaN positions.
        var direction = from == to ? default : Vector2.Normalize(to - from);
        // With a distance of 260 and ten dots, they stand 20 apart, from 40 to 220.
        foreach (var (index, dot) in _dots.Index())
            // Clear of the markers at both ends.
            dot.Rect.Position = from + direction * (40 + (distance - 60) / _dots.Count * index);
        // The first half of the count shows the dots and the second half hides them. With ten
        // dots, 3.5 shows dots 0 to 3, 12 shows 2 to 9, and 20 shows none.
        return Tween.Value(0, 2 * _dots.Count, DotAnimationDuration, Show).With(Ease.Linear).BoundTo(this).Finished(cancel);

        void Show(float count)
        {
            for (var index = 0; index < _dots.Count; index++)
            {
                var isShown = index <= count && count - _dots.Count < index + 1;
                // Show runs for every step of the tween, so a dot punches only when it turns from
                // hidden to shown.
                if (isShown && !_dots[index].Active)
                    _dots[index].Punch(1.2f, 0.2f);
                _dots[index].Active = isShown;
            }
        }
    }
}
