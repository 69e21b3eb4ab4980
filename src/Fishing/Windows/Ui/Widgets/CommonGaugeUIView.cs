namespace Tesmira.Fishing;

/// <summary>A filled image whose amount is set or tweened. An image whose Fill is Whole is never changed.</summary>
public sealed class CommonGaugeUIView : Component
{
    [Authored]
    private readonly Image _gaugeImage;

    [Authored]
    private readonly float _tweenDuration = 0.6f;

    private readonly Subject<Unit> _changed = new();

    /// <summary>Emits when a tween has ended.</summary>
    public Observable<Unit> OnChanged => _changed;
    public float Amount => IsFilled ? _gaugeImage.FillAmount : 0;

    private bool IsFilled => _gaugeImage.Fill != FillFrom.Whole;

    public void ChangeAmountImmediate(float amount)
    {
        if (IsFilled)
            _gaugeImage.FillAmount = Math.Clamp(amount, 0, 1);
    }

    public Task ChangeAmountTween(float amount) => Fill(amount, _tweenDuration);

    /// <param name="duration">A factor of the gauge's own duration.</param>
    public Task GoFullCircleTweenAsync(float duration) => Fill(1, duration * _tweenDuration);

    private async Task Fill(float amount, float seconds)
    {
        if (!IsFilled)
            return;
        await Tween.Value(Amount, Math.Clamp(amount, 0, 1), seconds, ChangeAmountImmediate).With(Ease.InQuad).BoundTo(this).Finished(Lifetime);
        _changed.OnNext(default);
    }
}
