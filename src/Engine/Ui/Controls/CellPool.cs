namespace Engine;

/// <summary>Cells that wait to be used again, each for its own template.</summary>
internal sealed class CellPool
{
    private readonly Dictionary<Component, Stack<Component>> _free = [];
    private readonly Dictionary<Component, Component> _templates = [];
    private readonly List<Component> _returned = [];

    public Component? Take(Component template)
    {
        if (!_free.TryGetValue(template, out var free))
            return null;
        while (free.TryPop(out var cell))
            if (cell != null)
            {
                cell.Owner.Active = true;
                return cell;
            }
        return null;
    }

    public void Add(Component cell, Component template) => _templates[cell] = template;

    /// <summary>A returned cell stays active until <see cref="DeactivateUnused"/>, since it is often needed again at once.</summary>
    public void Return(Component cell)
    {
        if (cell == null || !_templates.TryGetValue(cell, out var template))
            return;
        // It will show something else.
        if (App.Ui.Focus != null && App.Ui.Focus.IsBelow(cell.Owner))
            App.Ui.Focus = null;
        if (!_free.TryGetValue(template, out var free))
        {
            free = [];
            _free[template] = free;
        }
        free.Push(cell);
        _returned.Add(cell);
    }

    /// <summary>Deactivates the returned cells that nobody has taken again.</summary>
    public void DeactivateUnused()
    {
        foreach (var cell in _returned)
            if (cell != null && _free[_templates[cell]].Contains(cell))
                cell.Owner.Active = false;
        _returned.Clear();
    }
}
