namespace Tesmira.Features;

/// <summary>One page of the settings plate: a column of rows.</summary>
public abstract class LiveSettingsMenu : Component
{
    private readonly Subject<Unit> _changed = new();

    public abstract LiveSettingsCategory Category { get; }

    /// <summary>The key of the plate's title.</summary>
    public abstract string TitleId { get; }

    /// <summary>Emits after each choice of the user.</summary>
    public Observable<Unit> Changed => _changed;

    [Inject]
    protected Preference Preference { get; private set; }

    /// <summary>Fills the rows from what is stored, and listens to them.</summary>
    public virtual void Init() { }

    public virtual void SaveSettings() { }

    public virtual void Show() => Owner.Active = true;

    public virtual void Hide() => Owner.Active = false;

    /// <summary>Enables or disables a row. A disabled one looks faded.</summary>
    protected static void SetInteractable(Component row, bool isEnable) => row.Owner.Require<CanvasGroup>().Interactable = isEnable;

    /// <summary>Sets the toggle's value, and calls back when the user changes it.</summary>
    protected void Bind(Toggle row, bool isOn, Action<bool> change)
    {
        row.IsOn = isOn;
        row.Changed.Skip(1).Do(isOn => change(isOn)).Subscribe(_ => NoteChange()).AddTo(this);
    }

    protected void On(Button button, Action handle) => button.Clicked.Do(_ => handle()).Subscribe(_ => NoteChange()).AddTo(this);

    /// <summary>Call it after a choice that neither of these two has bound.</summary>
    protected void NoteChange() => _changed.OnNext(Unit.Default);
}

/// <summary>A menu whose settings are stored for the next live.</summary>
public abstract class LiveSettingsMenu<TModel> : LiveSettingsMenu
    where TModel : ILiveSettings, new()
{
    public TModel Model { get; } = new();

    public override void Init() => Model.Load(Preference);

    public override void SaveSettings() => Model.Save(Preference);
}

/// <summary>A menu that the preparation shows as a button, which is lit or not.</summary>
public interface ILivePrepareSettingsMenu
{
    bool IsEnabled { get; }

    /// <summary>The index of the button's icon for the current choice.</summary>
    int IconIndex => 0;
}
