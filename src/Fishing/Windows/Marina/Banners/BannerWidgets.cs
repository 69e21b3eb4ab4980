/*
 * Draws a banner's picture and its page dots for the banner views, which call Setup when the
 * number of pages changes and SetPage when the page turns.
 */
namespace Tesmira.Fishing;

/// <summary>A banner's image. Without a sprite it is transparent.</summary>
[Needs(typeof(Image))]
public sealed class BannerImage : Component
{
    public Image Image => Owner.Require<Image>();
    public float Width => Owner.Rect.Area.Width;

    public float Offset
    {
        get => Owner.Rect.Position.X;
        set => Owner.Rect.Position = Owner.Rect.Position with { X = value };
    }

    public void SetSprite(Sprite? sprite)
    {
        Image.Sprite = sprite;
        Image.Alpha = sprite != null ? 1 : 0;
    }
}

/// <summary>A dot for each page, unless there is only one.</summary>
[Needs(typeof(PlainText))]
public sealed class BannerFooter : Component
{
    public int TotalPages { get; private set; }

    public void Setup(int totalPages, int firstIndex)
    {
        // Stored first, because SetPage checks the page against it.
        TotalPages = totalPages;
        Owner.Active = totalPages > 1;
        SetPage(firstIndex);
    }

    public void SetPage(int page)
    {
        // A page out of range leaves the dots as they are and keeps the repeat counts from going
        // negative. Page 1 of 4 gives ○●○○.
        if (page >= 0 && page < TotalPages)
            Owner.Require<PlainText>().Text = new string('○', page) + '●' + new string('○', TotalPages - page - 1);
    }
}
