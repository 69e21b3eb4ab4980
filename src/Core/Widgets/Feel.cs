namespace Tesmira.Core;

/// <summary>
/// Visual feedback of a button: it shrinks while pressed, and turns transparent while disabled. A highlighted button turns
/// grey instead. On an object with a <see cref="CustomButton"/>, which animates presses itself, it doesn't change the scale. On a row
/// without a control it follows the row's <see cref="CanvasGroup.Interactable"/>.
/// </summary>
public sealed class Feel : Component, IHighlight
{
    private const float PressedScale = 0.96f;
    private const float DisabledFaceAlpha = 0.7f;
    private const float DisabledAlpha = 0.6f;
    private static readonly Color DisabledColor = new(0.91f, 0.91f, 0.91f);
    private static readonly Color DisabledLabelColor = new(0.753f, 0.753f, 0.753f);

    /// <summary>Whether the button is highlighted. It turns grey while it is disabled.</summary>
    [Authored]
    private readonly bool _lamp;

    /// <summary>
    /// The button costs coins, ends something for all players or puts the user on air or into a call, so nothing but a tap on itself may click it.
    /// </summary>
    [Authored]
    public bool NeedsTap { get; set; }

    /// <summary>Shrinks while pressed; rows, sliders and fields don't.</summary>
    [Authored]
    private readonly bool _gives = true;

    public bool IsLit => _lamp && !NeedsTap;

    private Control? _control;
    private Color _enabledColor;
    private Color _enabledLabelColor;

    protected override void OnStart()
    {
        _control = Owner.Get<Control>();
        if (_gives && Owner.Get<CustomButton>() == null)
        {
            Owner.Watch(PointerAction.Press).Subscribe(_ => AnimateScale(PressedScale, 0.08f, Ease.OutQuad)).AddTo(this);
            Owner.Watch(PointerAction.Release).Subscribe(_ => AnimateScale(1, 0.16f, Ease.OutBack)).AddTo(this);
            Owner.Watch(PointerAction.Cancel).Subscribe(_ => AnimateScale(1, 0.16f, Ease.OutBack)).AddTo(this);
        }
        if (_control == null && _gives)
            return;
        if (_lamp)
        {
            ReturnKey.Listen();
            _enabledColor = Owner.Require<Image>().Color;
            _enabledLabelColor = Label.Color;
        }
        // An element in a faded row doesn't fade a second time.
        var outer = Owner.Parent == null ? null : Owner.Parent.GetAbove<Feel>();
        App.Frame.Watch(() => CanInteract || (outer != null && !outer.CanInteract)).Subscribe(Show).AddTo(this);
    }

    private bool CanInteract => _control != null ? _control.CanInteract : Owner.Get<CanvasGroup>() is not { Interactable: false };

    private TextGraphic Label => Owner.Find("Label")!.Require<TextGraphic>();

    private void AnimateScale(float size, float seconds, Ease ease)
    {
        if (_control == null || _control.CanInteract || size == 1)
            Owner.ScaleTo(new Vector3(size, size, 1), seconds).With(ease);
    }

    private void Show(bool canInteract)
    {
        if (!_lamp)
        {
            Owner.GetOrAdd<CanvasGroup>().Alpha = UIColorUtil.GetAlpha(canInteract);
            return;
        }
        Owner.Require<Image>().Color = canInteract ? _enabledColor : DisabledColor;
        Label.Color = canInteract ? _enabledLabelColor : DisabledLabelColor;
        foreach (var graphic in Owner.GetAllBelow<Graphic>(inactiveToo: true))
            if (graphic.Owner != Owner && graphic != Label)
                graphic.Alpha =
                    canInteract ? 1
                    : graphic.Owner.Name == "Face" ? DisabledFaceAlpha
                    : DisabledAlpha;
    }
}
