namespace Engine;

/// <summary>
/// The rectangle of a user interface element, tied to its parent's. Anchors and pivot are fractions from the
/// lower left corner; y grows upwards.
/// </summary>
public sealed partial class AnchoredRect
{
    /// <summary>How many times wider than its limit it becomes to fill what else would be a narrow strip beside it.</summary>
    public const float MaxStretch = 1.8f;

    private static readonly Vector2 Middle = new(0.5f);

    private readonly SceneObject _owner;
    private Vector2 _anchorMin = Middle;
    private Vector2 _anchorMax = Middle;
    private Vector2 _pivot = Middle;
    private Vector2 _position;
    private Vector2 _sizeDelta;

    internal AnchoredRect(SceneObject owner) => _owner = owner;

    internal SceneObject Owner => _owner;

    public Vector2 AnchorMin
    {
        get => _anchorMin;
        set
        {
            if (value == _anchorMin)
                return;
            _anchorMin = value;
            Resize();
        }
    }
    public Vector2 AnchorMax
    {
        get => _anchorMax;
        set
        {
            if (value == _anchorMax)
                return;
            _anchorMax = value;
            Resize();
        }
    }

    /// <summary>The point that <see cref="Position"/> places. Changing it keeps position and size: the rectangle moves.</summary>
    public Vector2 Pivot
    {
        get => _pivot;
        set
        {
            if (value == _pivot)
                return;
            _pivot = value;
            Resize();
        }
    }

    /// <summary>The pivot's position, relative to the anchors.</summary>
    public Vector2 Position
    {
        get => _position;
        set
        {
            if (value == _position)
                return;
            _position = value;
            Move();
        }
    }

    /// <summary>How much larger the rectangle is than the space between its anchors.</summary>
    public Vector2 SizeDelta
    {
        get => _sizeDelta;
        set
        {
            OwnSize = value;
            if (value == _sizeDelta)
                return;
            _sizeDelta = value;
            Resize();
            ContentChanged();
        }
    }

    /// <summary>
    /// It never becomes wider than this, however wide its parent is. The pivot decides where it stands then: 0 at the left, 1 at the right. There it
    /// also fills a small rest, in which nobody could read or see anything.
    /// </summary>
    public float MaxWidth
    {
        get;
        set
        {
            if (value == field)
                return;
            field = value;
            Resize();
        }
    } = float.PositiveInfinity;

    /// <summary>
    /// 0, or the width of a panel at the right edge, in whose middle it stands. Where such a panel would fill the parent, that is the parent's middle.
    /// It counts only while both anchors are at that edge.
    /// </summary>
    public float Column
    {
        get;
        set
        {
            if (value == field)
                return;
            field = value;
            Move();
        }
    }

    /// <summary>From the lower left anchor to the lower left corner.</summary>
    public Vector2 OffsetMin
    {
        get => _position - _sizeDelta * _pivot;
        set => SetOffsets(value, OffsetMax);
    }

    /// <summary>From the upper right anchor to the upper right corner.</summary>
    public Vector2 OffsetMax
    {
        get => _position + _sizeDelta * (Vector2.One - _pivot);
        set => SetOffsets(OffsetMin, value);
    }

    /// <summary>Sets the size whatever the anchors are.</summary>
    public void SetSize(Vector2 size) => SizeDelta = size - ParentSize * (_anchorMax - _anchorMin);

    private void SetOffsets(Vector2 min, Vector2 max)
    {
        SizeDelta = max - min;
        Position = min + _sizeDelta * _pivot;
    }
}
