namespace Engine;

/// <summary>Finds the object that handles a pointer event, and sends the event to it.</summary>
internal static class PointerDispatcher
{
    /// <summary>The nearest object, from this one upwards, that handles the event.</summary>
    public static SceneObject? HandlerOf(SceneObject? from, in PointerEvent pointer)
    {
        SceneObject? fallback = null;
        for (var at = from; at != null; at = at.Parent)
        {
            var claim = ClaimOf(at, pointer);
            if (claim == Claim.Full)
                return at;
            if (claim == Claim.Fallback && fallback == null)
                fallback = at;
        }
        return fallback;
    }

    /// <summary>What the mouse pointer looks like over the object: the nearest that can be used, from this one upwards, decides.</summary>
    public static PointerShape ShapeOver(SceneObject? from)
    {
        for (var at = from; at != null; at = at.Parent)
            if (ShapeOf(at) is { } shape)
                // A click on all of the screen only closes something or ends a pause.
                return shape != PointerShape.Behind && HitTest.FillsScreen(at) ? PointerShape.Arrow : shape;
        return PointerShape.Arrow;
    }

    /// <summary>
    /// Sends the event to all watchers, from the first object upwards, then to the handler. A handler that was hidden meanwhile only gets the
    /// end of its drag, so that it can tidy up what it moved.
    /// </summary>
    public static void Dispatch(SceneObject? from, SceneObject? handler, in PointerEvent pointer)
    {
        for (var at = from; at != null; at = at.Parent)
        {
            at.Pointers?.Watch(pointer);
            foreach (var component in at.GetAll<IPointerHandler>())
                if (((Component)component).Running)
                    component.Watch(pointer);
        }
        if (handler != null && (handler.ActiveInScene || pointer.Action == PointerAction.EndDrag))
            Send(handler, pointer);
    }

    /// <summary>Gives the event to the listeners of exactly this object; false when it has none.</summary>
    public static bool Send(SceneObject target, in PointerEvent pointer)
    {
        if (ClaimOf(target, pointer) == Claim.None)
            return false;
        foreach (var component in target.GetAll<IPointerHandler>())
            if (((Component)component).Running && component.ClaimOf(pointer) != Claim.None)
                component.Handle(pointer);
        target.Pointers?.Handle(pointer);
        return true;
    }

    private static PointerShape? ShapeOf(SceneObject target)
    {
        if (target.Pointers is { Shape: { } chosen })
            return chosen;
        foreach (var component in target.GetAll<IPointerHandler>())
            if (((Component)component).Running && component.Shape is { } shape)
                return shape;
        return target.Pointers is { } subscribers && (subscribers.Handles(PointerAction.Click) || subscribers.Handles(PointerAction.Press))
            ? PointerShape.Hand
            : null;
    }

    private static Claim ClaimOf(SceneObject target, in PointerEvent pointer)
    {
        var best = Claim.None;
        foreach (var component in target.GetAll<IPointerHandler>())
            if (((Component)component).Running && component.ClaimOf(pointer) is var claim && claim > best)
                best = claim;
        // A subscriber on a control's object gets the control's events. Without a control, it makes the object a handler.
        return best == Claim.None && target.Pointers is { } subscribers && subscribers.Handles(pointer.Action) ? Claim.Full : best;
    }
}
