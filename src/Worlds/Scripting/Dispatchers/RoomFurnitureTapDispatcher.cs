namespace Tesmira.Worlds;

/// <summary>Runs a chain of actions when the user taps one of the colliders below it.</summary>
public sealed class RoomFurnitureTapDispatcher : WorldActionDispatcher
{
    [Authored]
    private readonly WorldAction _action;

    /// <summary>The one that a tap means, if the nearest thing on its line of sight has one. Nobody taps what has faded before the camera.</summary>
    public static RoomFurnitureTapDispatcher? FindAt(Ray ray)
    {
        var hits = new RayHit[8];
        foreach (var hit in hits.AsSpan(0, App.Physics.CastAll(ray, hits, layerSet: RoomSettings.FurnitureLayers)))
        {
            var thing = hit.Collider.Owner;
            // The first part is its own. Those of what stands on it come later.
            if (thing.GetBelow<Renderer>() is not { } part || !ClearView.HasFaded(part))
                return thing.GetAbove<RoomFurnitureTapDispatcher>();
        }
        return null;
    }

    public void Tap() => Dispatch(_action);
}
