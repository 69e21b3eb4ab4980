/*
 * Reuses models: Rent takes the one returned last, or makes one if none is free, and Return
 * switches it off and moves it far away.
 */
namespace Tesmira.Fishing;

/// <summary>A pool of the fish shadows that are made from one template.</summary>
public sealed class FishObjectPool(Container container, SceneObject parent, ObjectTemplate template)
{
    private static readonly Vector3 Parked = new(0, 0, -1000);

    private readonly Stack<FishShadowModel> _free = [];

    public void Preload() => Return(Make());

    public FishShadowModel Rent()
    {
        var shadow = _free.TryPop(out var free) ? free : Make();
        shadow.Owner.Active = true;
        return shadow;
    }

    /// <summary>
    /// Return a model once per Rent: pushed twice, it would be given to two fish.
    /// </summary>
    public void Return(FishShadowModel shadow)
    {
        shadow.Owner.Active = false;
        shadow.Owner.Position = Parked;
        _free.Push(shadow);
    }

    private FishShadowModel Make() => container.Instantiate(template, parent).Require<FishShadowModel>();
}
