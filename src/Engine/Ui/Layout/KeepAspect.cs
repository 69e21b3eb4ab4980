namespace Engine;

/// <summary>Keeps the element's ratio of width to height.</summary>
public sealed class KeepAspect : Component
{
    [Authored]
    public float Ratio
    {
        get;
        set
        {
            field = value;
            Fit();
        }
    } = 1;

    /// <summary>Covers the parent instead of fitting into it.</summary>
    [Authored]
    public bool Cover
    {
        get;
        set
        {
            field = value;
            Fit();
        }
    }

    internal override void EnableCore()
    {
        Fit();
        // A canvas that begins with this element has no size before its first layout.
        App.Ui.Layout.NoteSize(Owner.Rect);
    }

    /// <summary>Takes the largest size that fits, or the smallest that covers.</summary>
    internal void Fit()
    {
        if (!Running || Ratio <= 0 || Owner.Parent is not { HasRect: true } parent)
            return;
        var outer = parent.Rect.Area.Size;
        var byWidth = outer.X / Ratio <= outer.Y != Cover;
        Owner.Rect.SetSize(byWidth ? new(outer.X, outer.X / Ratio) : new(outer.Y * Ratio, outer.Y));
    }
}
