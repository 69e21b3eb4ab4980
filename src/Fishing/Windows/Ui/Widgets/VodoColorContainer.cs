namespace Tesmira.Fishing;

/// <summary>The colours of the boost's grades and of the boss gauge's water. Indices out of range select the nearest colour.</summary>
public sealed class VodoColorContainer : Component
{
    [Authored]
    private readonly Color[] _imageLvColor = [];

    [Authored]
    private readonly Color[] _bossGaugeWaveColor = [];

    public Color GetLvColor(int index) => _imageLvColor.Nearest(index);

    public Color GetBossGaugeWaveColor(int index) => _bossGaugeWaveColor.Nearest(index);
}

public sealed class GaugeWaveColor : Component
{
    [Inject]
    private readonly VodoColorContainer _colors;

    [Authored]
    private readonly Image[] _bossGaugeWaveImage = [];

    public void SetNormalPhaseColor() => SetColor(0);

    public void SetBossPhaseColor() => SetColor(1);

    private void SetColor(int index)
    {
        foreach (var image in _bossGaugeWaveImage)
            image.Color = _colors.GetBossGaugeWaveColor(index);
    }
}
