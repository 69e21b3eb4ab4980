namespace Tesmira.Core;

/// <summary>
/// How a button feels: it gives way under the finger, and one that cannot be used steps back. With a lamp its light goes out instead.
/// Beside a <see cref="CustomButton"/>, which has a press of its own, it leaves the size alone.
/// </summary>
public sealed class Feel : Component
{
    private const float Held = 0.96f;
    private const float Faded = 0.38f;
    private static readonly Color Off = new(0.91f, 0.91f, 0.91f);
    private static readonly Color OffLabel = new(0.753f, 0.753f, 0.753f);

    /// <summary>The button's light goes out when it cannot be used.</summary>
    [Authored]
    private readonly bool _lamp;

    private Control? _control;
    private Color _lit;
    private Color _label;

    protected override void OnStart()
    {
        _control = Owner.Get<Control>();
        if (Owner.Get<CustomButton>() == null)
        {
            Owner.Watch(PointerAction.Press).Subscribe(_ => Give(Held, 0.08f, Ease.OutQuad)).AddTo(this);
            Owner.Watch(PointerAction.Release).Subscribe(_ => Give(1, 0.16f, Ease.OutBack)).AddTo(this);
            Owner.Watch(PointerAction.Cancel).Subscribe(_ => Give(1, 0.16f, Ease.OutBack)).AddTo(this);
        }
        if (_control == null)
            return;
        if (_lamp)
            (_lit, _label) = (Owner.Require<Image>().Color, Label.Color);
        App.Frame.Watch(() => _control.CanInteract).Subscribe(Show).AddTo(this);
    }

    private TextGraphic Label => Owner.Find("Label")!.Require<TextGraphic>();

    private void Give(float size, float seconds, Ease ease)
    {
        if (_control == null || _control.CanInteract || size == 1)
            Owner.ScaleTo(new Vector3(size, size, 1), seconds).With(ease);
    }

    private void Show(bool canInteract)
    {
        if (!_lamp)
        {
            Owner.GetOrAdd<CanvasGroup>().Alpha = canInteract ? 1 : Faded;
            return;
        }
        Owner.Require<Image>().Color = canInteract ? _lit : Off;
        Label.Color = canInteract ? _label : OffLabel;
    }
}
