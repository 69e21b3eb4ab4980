using System.Globalization;

namespace Tesmira.MiniGames.ZadovadoduVar;

/// <summary>The total, counting up towards its true value.</summary>
public sealed class CountView : Component
{
    /// <summary>By how much the shown total grows in a second.</summary>
    private const float Speed = 80;

    [Authored]
    private readonly TextGraphic _total;

    [Authored]
    private readonly CanvasGroup _canvasGroup;

    private BigInteger _shown;
    private BigInteger _target;
    private float _pendingCount;

    public void Init(BigInteger count)
    {
        _target = count;
        Draw(count);
    }

    public void SetCount(BigInteger count) => _target = count;

    public void Show(bool isShown, float duration)
    {
        _canvasGroup.KillTweens();
        _canvasGroup.FadeTo(isShown ? 1 : 0, duration);
    }

    protected override void OnUpdate()
    {
        if (_shown == _target)
            return;

        // In steps of two or more, so that the text is drawn again 40 times a second at most.
        _pendingCount += App.Time.Delta * Speed;
        if (_pendingCount < 2)
            return;

        Draw(BigInteger.Min(_shown + (int)_pendingCount, _target));
        _pendingCount = 0;
    }

    private void Draw(BigInteger count)
    {
        _shown = count;
        _total.Text = count.ToString(CultureInfo.InvariantCulture);
    }
}
