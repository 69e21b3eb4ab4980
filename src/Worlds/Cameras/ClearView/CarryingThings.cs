namespace Tesmira.Worlds;

/// <summary>Keeps what somebody sits or stands on. Nobody is left sitting in the air: what a friend rides into the camera fades with them.</summary>
public sealed class CarryingThings(ThingFinder finder, CoveringThings covering, FadedThings faded)
{
    /// <summary>A seat stays for so long after its rider has got up, until the view has followed them. Else it would blink.</summary>
    private const float SecondsToLeave = 2;

    /// <summary>What the camera is inside of, but the player whom it shows isn't carried by.</summary>
    private readonly HashSet<SceneObject> _entered = [];

    /// <summary>What somebody sits on, or sat on last at that time.</summary>
    private readonly Dictionary<SceneObject, double> _ridden = [];

    public void Keep(HashSet<SceneObject> inTheWay, Camera camera, WorldPlayer player)
    {
        _entered.Clear();
        _entered.UnionWith(covering.FindAround(camera));
        _entered.ExceptWith(finder.FindBelow(player));
        foreach (var anyone in App.Scene.GetAll<WorldPlayer>())
        {
            var below = finder.FindBelow(anyone);
            if (anyone.RidableItem != null && _entered.Overlaps(below))
            {
                faded.Fade(anyone);
                foreach (var thing in below)
                    _ridden.Remove(thing);
                continue;
            }
            foreach (var thing in below)
            {
                inTheWay.Remove(thing);
                if (anyone.RidableItem != null)
                    _ridden[thing] = App.Time.Now;
                // Who sits down on a sofa that has just made way doesn't sit in the air.
                faded.HurryBack(thing);
            }
        }
        foreach (var (thing, since) in _ridden)
            if (App.Time.Now - since < SecondsToLeave)
                inTheWay.Remove(thing);
            else
                _ridden.Remove(thing);
    }
}
