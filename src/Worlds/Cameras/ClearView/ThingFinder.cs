using System.Runtime.InteropServices;

namespace Tesmira.Worlds;

/// <summary>Finds whole things along lines of sight, except what somebody holds. Each list that it returns is valid until the next search.</summary>
public sealed class ThingFinder
{
    /// <summary>What is this near to a player does not hide them.</summary>
    private const float Reach = 0.2f;

    /// <summary>Along a foot.</summary>
    private static readonly float[] FootPoints = [-0.16f, 0, 0.16f];

    private readonly List<Vector3> _goals = [];
    private readonly List<MeshRenderer> _found = [];

    /// <summary>To which these belong.</summary>
    private readonly List<SceneObject> _things = [];

    /// <summary>The meshes that the last search has met.</summary>
    public IReadOnlyList<MeshRenderer> Found => _found;

    /// <summary>The light around a lamp hides nothing. Or a lamp near the camera would vanish when somebody switches it on.</summary>
    public static bool IsLight(Renderer part) => part.SharedMaterials is [{ Shader.Name: "Room/Glow" }];

    public static bool IsFurniture(SceneObject thing) => thing.GetAbove<RoomFurniture>() != null;

    /// <summary>A piece of furniture, a thing that says so, or else a part of a model.</summary>
    public static SceneObject WholeOf(Renderer part)
    {
        if (part.Owner.GetAbove<RoomFurniture>() is { } furniture)
            return furniture.Model;
        if (part.Owner.GetAbove<WholeThing>() is { } thing)
            return thing.Owner;
        return part.Owner.Parent != null ? part.Owner.Parent : part.Owner;
    }

    /// <summary>Of the picture, a metre before the camera.</summary>
    public static Vector2 HalfSizeOf(Camera camera)
    {
        var height = MathF.Tan(float.DegreesToRadians(camera.FieldOfView) / 2);
        return new Vector2(height * camera.PixelSize.X / camera.PixelSize.Y, height);
    }

    /// <summary>What stands in so many directions of the picture, up to this distance.</summary>
    /// <param name="columns">In halves of the picture's width.</param>
    /// <param name="rows">In halves of the picture's height.</param>
    /// <param name="ahead">From the camera to where it will be.</param>
    public List<SceneObject> FindCovering(
        Camera camera,
        ReadOnlySpan<float> columns,
        ReadOnlySpan<float> rows,
        float distance,
        int minHidden,
        Vector3 ahead = default
    )
    {
        var eye = camera.Owner;
        var halfSize = HalfSizeOf(camera);
        _goals.Clear();
        foreach (var column in columns)
        foreach (var row in rows)
        {
            var way = eye.Forward + column * halfSize.X * eye.Right + row * halfSize.Y * eye.Up;
            _goals.Add(eye.Position + ahead + distance * Vector3.Normalize(way));
        }
        // A room's window belongs to its wall: without the frame and the curtains, half of the picture would be a bare meadow.
        var covering = FindBetween(eye.Position, minHidden);
        covering.RemoveAll(static thing => thing.GetAbove<RoomWindowsParent>() != null);
        return covering;
    }

    /// <summary>What hides so many points of the player.</summary>
    /// <param name="right">Of the camera.</param>
    /// <param name="heights">Above the feet.</param>
    /// <param name="sides">Across the player, as the camera sees them.</param>
    /// <param name="minHidden">All by default.</param>
    /// <param name="reach">What is nearer than this to the player does not hide them.</param>
    public List<SceneObject> FindBefore(
        WorldPlayer player,
        Vector3 eye,
        Vector3 right,
        ReadOnlySpan<float> heights,
        ReadOnlySpan<float> sides,
        int? minHidden = null,
        float reach = Reach
    )
    {
        _goals.Clear();
        foreach (var height in heights)
        foreach (var side in sides)
        {
            var way = player.FeetBelowHead + height * Vector3.UnitY + side * right - eye;
            _goals.Add(eye + way * MathF.Max(0, 1 - reach / way.Length()));
        }
        return FindBetween(eye, minHidden ?? _goals.Count);
    }

    /// <summary>What carries the player: all that is between their hips and the ground.</summary>
    public List<SceneObject> FindBelow(WorldPlayer player)
    {
        var feet = player.FeetBelowHead;
        _goals.Clear();
        foreach (var along in FootPoints)
            _goals.Add(feet + along * player.Owner.Forward - 0.2f * Vector3.UnitY);
        return FindBetween(feet + 0.8f * Vector3.UnitY, 1);
    }

    /// <summary>All that reaches into this area, also what is held.</summary>
    public List<SceneObject> FindWithin(Bounds area)
    {
        _found.Clear();
        App.Graphics.FindWithin(area, ClearView.ThingLayers, ClearView.MaxWidth, _found);
        _things.Clear();
        foreach (var part in _found)
            _things.Add(WholeOf(part));
        return _things;
    }

    private List<SceneObject> FindBetween(Vector3 eye, int minHidden)
    {
        _found.Clear();
        App.Graphics.FindBetween(eye, CollectionsMarshal.AsSpan(_goals), minHidden, ClearView.ThingLayers, ClearView.MaxWidth, _found);
        _things.Clear();
        foreach (var part in _found)
            if (!IsHeld(part) && !IsLight(part))
                _things.Add(WholeOf(part));
        return _things;
    }

    private static bool IsHeld(Renderer part) => part.Owner.GetAbove<RoomGimmickFurnitureAvatarAnimation>() is { Mode: not 0 };
}
