/*
 * Switches a stage between walls, at once with Show or by fading the next wall in over the current
 * one.
 */
namespace Tesmira.MiniGames;

/// <summary>A stage with several walls, each with the colour of its floor.</summary>
public sealed class StageWalls : Component
{
    [Authored]
    private readonly List<Sprite> _walls = [];

    /// <summary>
    /// Parallel to the walls: the same index picks both.
    /// </summary>
    [Authored]
    private readonly List<Color> _floors = [];

    [Authored]
    private readonly SpriteRenderer _wall;

    [Authored]
    private readonly SpriteRenderer _nextWall;

    [Authored]
    private readonly SpriteRenderer _floor;

    public void Show(int index)
    {
        // Stops a dissolve under way, which would otherwise go on recolouring the floor.
        this.KillTweens();
        _wall.Sprite = _walls[index];
        _floor.Color = _floors[index];
        _nextWall.Enabled = false;
    }

    public Task DissolveAsync(int from, int to, float seconds)
    {
        Show(from);
        _nextWall.Sprite = _walls[to];
        _nextWall.Enabled = true;
        // The overlay may still be opaque from the last dissolve, and would flash before the first
        // tween step.
        Blend(0);
        return Tween.Value(0, 1, seconds, Blend).BoundTo(this).Then(() => Show(to)).Finished(Lifetime);

        void Blend(float part)
        {
            _nextWall.Color = Color.White with { A = part };
            _floor.Color = Color.Lerp(_floors[from], _floors[to], part);
        }
    }
}
