namespace Tesmira.MiniGames.ZoreDuzavuzade;

/// <summary>One of the items that can be used in a turn. When it is replaced, its card folds, and unfolds with the new name.</summary>
public sealed class AnswerButton : Component
{
    private const float FoldSeconds = 0.5f;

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
        var card = _itemText.Owner.Parent!;
        card.KillTweens();
        card.LocalScale = Vector3.One;
        if (_item == "" || item == "")
            _itemText.Text = item;
        else
            new Sequence()
                .Wait(FoldSeconds)
                .Append(card.ScaleTo(new Vector3(0, 1, 1), FoldSeconds).With(Ease.InSine))
                .Call(() => _itemText.Text = item)
                .Append(card.ScaleTo(Vector3.One, FoldSeconds).With(Ease.OutSine))
                .BoundTo(card);
        _item = item;
    }
}
