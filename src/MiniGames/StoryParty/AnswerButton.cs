namespace Tesmira.MiniGames.ZoreDuzavuzade;

/// <summary>One of the items that can be used in a turn. A new one unfolds at once: the old name would be taken for one of this turn's.</summary>
public sealed class AnswerButton : Component
{
    private const float UnfoldSeconds = 0.5f;

    [Authored]
    private readonly TextGraphic _itemText;

    [Authored]
    private readonly SceneObject _used;

    private string _item = "";

    public Button Button => Owner.Require<Button>();
    public bool IsUsing => _used.Active;

    /// <summary>Null hides it.</summary>
    public void Show(string? item, bool isUsed)
    {
        Owner.Active = item is not null;
        _used.Active = isUsed;
        item ??= "";
        if (item == _item)
            return;
        _itemText.Text = item;
        var card = _itemText.Owner.Parent!;
        card.KillTweens();
        var isReplaced = _item != "" && item != "";
        card.LocalScale = new Vector3(isReplaced ? 0 : 1, 1, 1);
        if (isReplaced)
            card.ScaleTo(Vector3.One, UnfoldSeconds).With(Ease.OutSine);
        _item = item;
    }
}
