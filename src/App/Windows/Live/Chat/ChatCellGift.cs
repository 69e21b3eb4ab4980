namespace Tesmira.Features;

/// <summary>One kind of gift in a line of the chat: its icon, and how many were sent.</summary>
public sealed class ChatCellGift : Component
{
    [Authored]
    private readonly Element _picture;

    [Authored]
    private readonly LabelElement _count;

    private int _total;

    /// <summary>0 until it shows a gift.</summary>
    public int GiftId { get; private set; }

    public void Add(ChatGiftDetail gift, NetworkImageCacheService pictures)
    {
        if (GiftId == 0)
            ShowPictureAsync(gift.GiftIconUrl, pictures).Forget();
        GiftId = gift.Id;
        Owner.Require<Element>().Style.Displayed = true;
        _total += gift.Amount;
        _count.Text = _total > 1 ? $"×{_total}" : "";
    }

    private async Task ShowPictureAsync(string url, NetworkImageCacheService pictures)
    {
        if (url != "" && await pictures.GetCacheAsync(url, Lifetime) is { } picture)
            _picture.Style.BackgroundImage = picture;
    }
}
