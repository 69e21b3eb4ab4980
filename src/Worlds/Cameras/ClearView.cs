using System.Runtime.InteropServices;

namespace Tesmira.Worlds;

/// <summary>Fades whole things while they hide the player whom the camera shows, or are so near to the camera that it would look into them.</summary>
public sealed class ClearView
{
    /// <summary>Things. Avatars with what they wear, and gifts, are on other layers.</summary>
    private const uint ThingLayers = 1u << LayerValue.MultiGameLayer | 1u << LayerValue.WorldStageLayer;

    /// <summary>Wider things are the ground, and what grows together with it.</summary>
    private const float MaxWidth = 6;

    private const string FadingKeyword = "_DITHER_ON";

    /// <summary>The shader leaves out so many of each 16 pixels: all, since the last few would look like dust.</summary>
    private const float FadedLevel = 16;
    private const float SecondsToFade = 0.2f;
    private const float SecondsBetweenLooks = 0.1f;

    /// <summary>A thing stays faded for so long after it was last in the way, or a row of posts would flicker when somebody walks behind it.</summary>
    private const float SecondsToStay = 0.4f;

    /// <summary>What is nearer than this to the camera fades wherever it is in the picture.</summary>
    private const float TouchDistance = 0.45f;

    /// <summary>What is this near to a player does not hide them, such as the seat of one who sits.</summary>
    private const float Reach = 0.2f;
    private const float ReachOfSeat = 0.6f;

    private static readonly NameHash DitherLevel = "_DitherLevel";

    /// <summary>Of head, chest and hips above the feet.</summary>
    private static readonly float[] Heights = [1.25f, 0.95f, 0.65f];
    private static readonly float[] Sides = [-0.16f, 0, 0.16f];

    /// <summary>Directions from the camera, in halves of the picture's height.</summary>
    private static readonly float[] Columns = [-1.5f, -0.75f, 0, 0.75f, 1.5f];
    private static readonly float[] Rows = [-1, 0, 1];

    private readonly List<Vector3> _goals = [];
    private readonly List<MeshRenderer> _found = [];

    /// <summary>What has faded, and when it was last in the way.</summary>
    private readonly Dictionary<Renderer, double> _faded = [];
    private float _secondsToLook;

    /// <summary>Call it each frame.</summary>
    /// <param name="camera">Shows the player.</param>
    /// <param name="player">Null while the camera looks through the player's eyes.</param>
    public void Update(Camera camera, WorldPlayer? player)
    {
        _secondsToLook -= App.Time.Delta;
        if (_secondsToLook > 0)
            return;
        _secondsToLook = SecondsBetweenLooks;
        FindGoals(camera, player);
        _found.Clear();
        App.Graphics.FindBetween(camera.Owner.Position, CollectionsMarshal.AsSpan(_goals), ThingLayers, MaxWidth, _found);
        foreach (var hit in _found)
        foreach (var renderer in WholeOf(hit).GetAllBelow<Renderer>())
        {
            if (!_faded.ContainsKey(renderer))
                Fade(renderer, FadedLevel);
            _faded[renderer] = App.Time.Now;
        }
        Restore(App.Time.Now - SecondsToStay);
    }

    /// <summary>Shows everything again.</summary>
    public void End() => Restore(double.PositiveInfinity);

    private void Restore(double before)
    {
        foreach (var (renderer, lastInTheWay) in _faded)
        {
            if (lastInTheWay >= before)
                continue;
            _faded.Remove(renderer);
            if (renderer != null)
                Fade(renderer, 0);
        }
    }

    private void FindGoals(Camera camera, WorldPlayer? player)
    {
        _goals.Clear();
        var eye = camera.Owner;
        var up = MathF.Tan(float.DegreesToRadians(camera.FieldOfView) / 2);
        foreach (var column in Columns)
        foreach (var row in Rows)
            _goals.Add(eye.Position + TouchDistance * Vector3.Normalize(eye.Forward + up * (column * eye.Right + row * eye.Up)));
        if (player is null)
            return;
        var reach = player.RidableItem != null ? ReachOfSeat : Reach;
        foreach (var height in Heights)
        foreach (var side in Sides)
        {
            var way = player.Owner.Position + height * Vector3.UnitY + side * eye.Right - eye.Position;
            _goals.Add(eye.Position + way * MathF.Max(0, 1 - reach / way.Length()));
        }
    }

    /// <summary>A piece of furniture, or a part of a scene's model with all that belongs to it.</summary>
    private static SceneObject WholeOf(Renderer hit)
    {
        if (hit.Owner.GetAbove<RoomFurniture>() is { } furniture)
            return furniture.Model;
        return hit.Owner.Parent != null ? hit.Owner.Parent : hit.Owner;
    }

    private static void Fade(Renderer renderer, float level)
    {
        var values = renderer.OwnValues();
        values.SetKeyword(FadingKeyword, true);
        renderer.KillTweens();
        Tween
            .Value(values.GetFloat(DitherLevel), level, SecondsToFade, now => values.Set(DitherLevel, now))
            .With(Ease.Linear)
            .BoundTo(renderer)
            .Then(() => values.SetKeyword(FadingKeyword, level > 0));
    }
}
