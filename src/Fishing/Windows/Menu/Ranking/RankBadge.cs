namespace Tesmira.Fishing;

/// <summary>A rank's number, on a medal for the first three. Users without a rank have a dash.</summary>
public sealed class RankBadge : Component
{
    [Authored]
    private readonly TextGraphic _textRanking;

    [Authored]
    private readonly Image _medal;

    [Authored]
    private readonly Sprite[] _medals = [];

    public void Show(int rank)
    {
        _medal.ShowOrHide(_medals.ElementAtOrDefault(rank - 1));
        _textRanking.Text = rank > 0 ? $"{rank:#,0}" : "–";
    }
}
