namespace Engine;

/// <summary>Keeps at most one of its toggles on.</summary>
public sealed class ToggleGroup : Component
{
    /// <summary>Whether the last toggle that is on can be switched off.</summary>
    [Authored]
    public bool AllowNone { get; set; }

    /// <summary>The first toggle that is on, or null.</summary>
    public Toggle? Selected
    {
        get
        {
            foreach (var toggle in App.Scene.GetAll<Toggle>())
                if (toggle.IsOn && toggle.Group == this)
                    return toggle;
            return null;
        }
    }

    /// <summary>True when nothing would be on without this toggle, and that is not allowed.</summary>
    internal bool MustStayOn(Toggle last)
    {
        if (AllowNone)
            return false;
        foreach (var toggle in App.Scene.GetAll<Toggle>())
            if (toggle != last && toggle.IsOn && toggle.Group == this)
                return false;
        return true;
    }

    internal void TurnOffOthers(Toggle chosen, bool notify)
    {
        foreach (var toggle in App.Scene.GetAll<Toggle>())
            if (toggle != chosen && toggle.IsOn && toggle.Group == this)
                toggle.Switch(false, notify);
    }
}
