namespace Tesmira.Worlds;

/// <summary>Runs a chain of actions when the user taps one of the colliders below it.</summary>
public sealed class RoomFurnitureTapDispatcher : WorldActionDispatcher
{
    /// <summary>Nearer to the camera, the collider around a thin lamp would take taps far beside it. Farther away, it makes the lamp easier to hit.</summary>
    private const float NearDistance = 2;

    [Authored]
    private readonly WorldAction _action;

    /// <summary>The one that a tap means, if the nearest thing on its line of sight has one. Nobody taps what has faded before the camera.</summary>
    public static RoomFurnitureTapDispatcher? FindAt(Ray ray)
    {
        var hits = new RayHit[8];
        foreach (var hit in hits.AsSpan(0, App.Physics.CastAll(ray, hits, layerSet: RoomSettings.FurnitureLayers)))
        {
            var thing = hit.Collider.Owner;
            if (hit.Distance < NearDistance && !Meets(ray, thing))
                continue;
            // The first part is its own. Those of what stands on it come later.
            if (thing.GetBelow<Renderer>() is not { } part || !FadedThings.HasFaded(part))
                return thing.GetAbove<RoomFurnitureTapDispatcher>();
        }
        return null;
    }

    /// <summary>Whether the ray meets what one sees of the thing, and not only its light.</summary>
    private static bool Meets(Ray ray, SceneObject thing)
    {
        var met = new List<MeshRenderer>();
        var end = ray.Origin + 2 * NearDistance * ray.Direction;
        App.Graphics.FindBetween(ray.Origin, [end], minHidden: 1, RoomSettings.FurnitureLayers, float.PositiveInfinity, met);
        return met.Any(part => part.Owner.IsBelow(thing) && !ThingFinder.IsLight(part));
    }

    public void Tap() => Dispatch(_action);
}
