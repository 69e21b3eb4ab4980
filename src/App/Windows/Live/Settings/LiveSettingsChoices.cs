namespace Tesmira.Features;

/// <summary>A list of rows, one of which is ticked.</summary>
public sealed class LiveSettingsChoices : Component, IArrowList
{
    [Authored]
    private readonly Button _cell;

    private readonly Subject<Unit> _chosen = new();

    /// <summary>Emits after each choice of the user.</summary>
    public Observable<Unit> Chosen => _chosen;

    SceneObject? IArrowList.ArrowList => Owner;

    /// <param name="choices">The name becomes that of the row's object.</param>
    /// <param name="chosen">If it isn't among the choices, no row is ticked.</param>
    public void Show<T>(IEnumerable<(string Name, string Label, T Value)> choices, T chosen, Action<T> choose)
    {
        Clear();
        var selected = new ReactiveProperty<T>(chosen);
        foreach (var (name, label, value) in choices)
        {
            var cell = _cell.Copy(Owner);
            var tick = cell.Owner.Find("Tick")!;
            cell.Owner.Name = name;
            cell.Owner.Find("Label")!.Require<TextGraphic>().Text = label;
            selected.Subscribe(now => tick.Active = Equals(now, value)).AddTo(cell);
            cell.Clicked.Subscribe(_ =>
                {
                    selected.Value = value;
                    choose(value);
                    _chosen.OnNext(default);
                })
                .AddTo(cell);
        }
    }

    public void Clear() => Owner.DestroyChildren();
}
