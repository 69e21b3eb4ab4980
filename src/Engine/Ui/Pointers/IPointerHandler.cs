namespace Engine;

/// <summary>
/// A component that handles pointer events: while it runs, its object gets the actions that it claims. It needs no
/// subscription, so a derived class can't lose one.
/// </summary>
internal interface IPointerHandler
{
    Claim ClaimOf(in PointerEvent pointer);

    void Handle(in PointerEvent pointer);

    /// <summary>Called for every event on its object and below, before the handler gets it.</summary>
    void Watch(in PointerEvent pointer) { }

    /// <summary>What the mouse pointer looks like over it; null if that is for the elements above it to say.</summary>
    PointerShape? Shape => null;
}

internal enum Claim
{
    None,

    /// <summary>Only when nobody further up wants it: a sideways list does not stop the page around it from scrolling.</summary>
    Fallback,

    Full,
}
