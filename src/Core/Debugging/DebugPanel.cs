namespace Tesmira.Core;

/// <summary>A developer tool in the template "Debug/Panel": title, result line, and a list that <see cref="Build"/> fills when first shown.</summary>
public abstract class DebugPanel : Component
{
    private static readonly Color InfoColor = new(0, 0, 0.7f);
    private static readonly Color ErrorColor = new(0.7f, 0, 0);

    private Tween? _fade;

    [Inject]
    private readonly AppDataHolder _appDataHolder;

    [Authored]
    protected TextGraphic Title { get; private set; }

    [Authored]
    protected TextGraphic InfoText { get; private set; }

    [Authored]
    protected ScrollView List { get; private set; }

    protected SceneObject Content => List.Content;

    public virtual void Show() => Owner.Active = true;

    /// <param name="fadeDelay">Seconds after which it fades; without any it stays.</param>
    public void ShowInfoMessage(string message, int fadeDelay = -1) => ShowMessage(message, InfoColor, fadeDelay);

    public void ShowErrorMessage(string message) => ShowMessage(message, ErrorColor, fadeDelay: 2);

    protected static string Text(string key, params object?[] values) => DebugViewLocalizer.GetString(key, values);

    protected sealed override void OnCreate()
    {
        Owner.Require<DebugMovableWindow>().CloseButton.ClickedOrBackKey().Subscribe(_ => Close()).AddTo(this);
        Build();
    }

    protected abstract void Build();

    protected virtual void Close() => Owner.Active = false;

    protected void ShowMessage(string message, Color color, int fadeDelay = -1)
    {
        _fade?.Kill();
        InfoText.Text = message;
        InfoText.Color = color;
        if (fadeDelay > 0)
            _fade = Tween.Value(1, 0, 1, alpha => InfoText.Alpha = alpha).Delay(fadeDelay).With(Ease.InOutBack).BoundTo(this);
    }

    /// <summary>The text without the session's secrets.</summary>
    protected string Masked(string text) => _appDataHolder.MaskSecrets(text);
}
