namespace Tesmira.Worlds;

public sealed class WorldRegionObject : Component
{
    /// <summary>Such as "JP".</summary>
    [Authored]
    public string Region { get; private set; } = "";

    /// <summary>Shown in regions that have no object of their own.</summary>
    [Authored]
    public bool IsDefault { get; private set; }
}

/// <summary>Shows only the objects of the user's region.</summary>
public sealed class WorldRegionObjectController : Component
{
    [Authored]
    private readonly List<WorldRegionObject> _regionObjects = [];

    protected override void OnCreate()
    {
        var region = Localizer.GetRegion();
        var candidates = _regionObjects.FindAll(static one => one.Region != "" || one.IsDefault);
        candidates.ForEach(one => one.Owner.Active = one.Region == region);
        if (!candidates.Exists(one => one.Region == region))
            candidates.FindLast(static one => one.IsDefault)?.Owner.Active = true;
    }
}
