namespace Engine;

/// <summary>
/// A control listens by being there: while it runs, its object is a handler of the actions that it claims. So nothing is
/// subscribed, and a class derived from it cannot lose it.
/// </summary>
internal interface IPointerHandler
{
    Claim ClaimOf(in PointerEvent pointer);

    void Handle(in PointerEvent pointer);

    /// <summary>Hears of everything on its object and below, before whoever handles it.</summary>
    void Watch(in PointerEvent pointer) { }
}

internal enum Claim
{
    None,

    /// <summary>Only when nobody further up wants it: a sideways list does not stop the page around it from scrolling.</summary>
    Reserve,

    Full,
}
