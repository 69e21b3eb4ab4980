/*
 * Keeps seven sliders in step with the transform that ClosetAdjusterService holds for the worn
 * item. A slider's change goes to Move, which replaces one component and hands the whole transform
 * to Apply; Apply stores it and writes all sliders and numbers back. IsAdjusterUiDisplayed governs
 * visibility: the cancel button, the back key and a change of category only set it to false, and
 * Show reacts to it.
 */
namespace Tesmira.Features;

/// <summary>The sliders that resize, move and turn the worn item. They lie over the pages while they are open.</summary>
public sealed class ClosetAdjusterPresenter : Component
{
    private const float SliderSnapBorder = 4;
    private const float SnapSeconds = 0.15f;

    /// <summary>
    /// Each entry joins the setting that permits the axis with a way to read its component and a
    /// way to write it into a copy, leaving the others unchanged. Rows are made in this order.
    /// </summary>
    private static readonly Axis[] Axes =
    [
        new("scale", Label.ClosetAdjusterSliderSize, s => s.IsScaleAdjustable, t => t.Scale, (t, v) => t with { Scale = v }),
        new("positionX", Label.ClosetAdjusterSliderRightLeft, s => s.IsPositionXAdjustable, t => t.PositionX, (t, v) => t with { PositionX = v }),
        new("positionY", Label.ClosetAdjusterSliderUpDown, s => s.IsPositionYAdjustable, t => t.PositionY, (t, v) => t with { PositionY = v }),
        new("positionZ", Label.ClosetAdjusterSliderFrontBack, s => s.IsPositionZAdjustable, t => t.PositionZ, (t, v) => t with { PositionZ = v }),
        new("rotationX", Label.ClosetAdjusterSliderRotationX, s => s.IsRotationXAdjustable, t => t.RotationX, (t, v) => t with { RotationX = v }),
        new("rotationY", Label.ClosetAdjusterSliderRotationY, s => s.IsRotationYAdjustable, t => t.RotationY, (t, v) => t with { RotationY = v }),
        new("rotationZ", Label.ClosetAdjusterSliderRotationZ, s => s.IsRotationZAdjustable, t => t.RotationZ, (t, v) => t with { RotationZ = v }),
    ];

    private readonly List<(Axis Axis, SceneObject Row, Slider Slider, TextGraphic Value)> _rows = [];

    [Authored]
    private readonly SceneObject _adjusterRoot;

    [Authored]
    private readonly ScrollView _adjusterList;

    [Authored]
    private readonly ObjectTemplate _row;

    [Authored]
    private readonly Button _adjusterResetButton;

    [Authored]
    private readonly Button _adjusterCancelButton;

    [Inject]
    private readonly ClosetStatus _closetStatus;

    [Inject]
    private readonly ClosetAdjusterService _adjuster;

    /// <summary>Whether the slider snaps to the middle, as it does when its value comes close to that from farther away.</summary>
    public static bool ShouldSnapToCenter(float previousSliderValue, float currentSliderValue) =>
        currentSliderValue != 0 && Math.Abs(currentSliderValue) <= SliderSnapBorder && Math.Abs(previousSliderValue) > SliderSnapBorder;

    protected override void OnStart()
    {
        foreach (var axis in Axes)
            AddRow(axis);
        _closetStatus.IsAdjusterUiDisplayed.Subscribe(Show).AddTo(this);
        _closetStatus.DisplayedCategory.Subscribe(_ => _closetStatus.IsAdjusterUiDisplayed.Value = false).AddTo(this);
        _adjusterCancelButton.ClickedOrBackKey().Subscribe(_ => _closetStatus.IsAdjusterUiDisplayed.Value = false).AddTo(this);
        // A reset takes the same path as a slider's move, so the stored transform, the sliders and
        // the numbers change together.
        _adjusterResetButton.Clicked.Subscribe(_ => Apply(new AdjustedTransform())).AddTo(this);
    }

    private void AddRow(Axis axis)
    {
        var row = _row.Create(_adjusterList.Content);
        var slider = row.GetBelow<Slider>(inactiveToo: true)!;
        slider.Owner.Name = axis.Name;
        row.FindDeep("Label", includeInactive: true)!.Require<TextGraphic>().Text = Localizer.GetString(axis.Label);
        // The first value is passed over, so that merely creating the row doesn't count as a move.
        slider.Changed.Skip(1).Subscribe(value => Move(axis, slider, value)).AddTo(this);
        _rows.Add((axis, row, slider, row.FindDeep("Value", includeInactive: true)!.Require<TextGraphic>()));
    }

    private void Show(bool isShown)
    {
        _adjusterRoot.Active = isShown;
        // Hiding needs no more than the root. Without a target there are no settings to choose the
        // rows by.
        if (!isShown || _adjuster.CurrentTargetPartsSet.CurrentValue is not { } target)
            return;
        foreach (var (axis, row, _, _) in _rows)
            row.Active = axis.IsAllowed(target.AdjusterSettings);
        _adjusterList.Fraction = Vector2.UnitY;
        // Stores the transform just read, unchanged. The call is there to fill the sliders and
        // numbers.
        Apply(_adjuster.GetCurrentAdjustedTransform());
        _closetStatus.IsPartsSetDirty.Value = true;
    }

    private void Move(Axis axis, Slider slider, float value)
    {
        var adjusted = _adjuster.GetCurrentAdjustedTransform();
        // The stored transform still has the previous value, so this has to precede Apply. Going
        // from 6 to 3 snaps to 0, but from 0 to 3 doesn't, because 0 is already within the border
        // of 4; small values thus stay within reach.
        var snaps = ShouldSnapToCenter(axis.Read(adjusted), value);
        Apply(axis.Write(adjusted, snaps ? 0 : value));
        if (snaps)
            DisableBrieflyAsync(slider).Forget();
    }

    private async Task DisableBrieflyAsync(Slider slider)
    {
        // Without this pause, a drag that is still going on would pull the slider straight off the
        // middle again.
        slider.Interactable = false;
        await App.Frame.Delay(SnapSeconds, Lifetime);
        slider.Interactable = true;
    }

    private void Apply(AdjustedTransform adjusted)
    {
        _adjuster.Update(adjusted);
        foreach (var (axis, _, slider, number) in _rows)
        {
            // A write with notice would raise Changed and lead back through Move into Apply. The
            // number is taken from the slider after the write, so it shows what the slider holds.
            // Halves round to the even number: 2.5 shows as 2, 3.5 as 4.
            slider.SetWithoutNotice(axis.Read(adjusted));
            number.Text = $"{(int)MathF.Round(slider.Value)}";
        }
    }

    private sealed record Axis(
        string Name,
        string Label,
        Func<AdjusterSettings, bool> IsAllowed,
        Func<AdjustedTransform, float> Read,
        Func<AdjustedTransform, float, AdjustedTransform> Write
    );
}
