namespace Tesmira.Fishing;

/// <summary>
/// The celebrated fish: a small one lies in the catcher's right hand, others in both arms. It follows the hands of any body, and stays below the face.
/// </summary>
[Needs(typeof(SpriteRenderer))]
public sealed class HeldFish : Component
{
    /// <summary>From this length on, a fish needs both arms.</summary>
    private const int BothArmsCm = 50;

    /// <summary>From this length on, a fish is as large as the scene allows.</summary>
    private const float FullCm = 300;

    /// <summary>Larger ones would reach the heads of those who stand beside the catcher.</summary>
    private const float FullSize = 1.3f;
    private const float SmallestSize = 0.55f;

    /// <summary>How deep one hand sinks into its fish, as a part of the height.</summary>
    private const float Grip = 0.15f;

    /// <summary>From the middle of a fish in both arms to each hand.</summary>
    private const float HandDistance = 0.22f;

    /// <summary>From two hands forwards to the fish: their fingers must not come out through its side.</summary>
    private const float BeforeHands = 0.13f;

    /// <summary>How far the fish lies behind one hand, as a part of the way to the body: the fingers close around it.</summary>
    private const float BehindHand = 0.15f;

    /// <summary>Above the feet. An emote may lower the hands, and the board would cover the fish there.</summary>
    private const float LowestHold = 0.85f;

    /// <summary>From the neck down to the highest place for a fish's back.</summary>
    private const float ChinGap = 0.08f;

    /// <summary>Rows with fewer visible pixels than this part show only the sparkles of a rare fish.</summary>
    private const float SparklesPart = 0.12f;

    private CharacterView? _catcher;
    private bool _isInBothArms;

    /// <summary>From the middle of the picture, in metres.</summary>
    private float _belly;
    private float _back;

    /// <summary>Runs after the avatars have been posed.</summary>
    protected override int LateOrder => 35;

    public static bool NeedsBothArms(int cm) => cm >= BothArmsCm;

    public void Show(Sprite picture, int cm, CharacterView catcher)
    {
        _catcher = catcher;
        _isInBothArms = NeedsBothArms(cm);
        var size = Math.Clamp(FullSize * MathF.Pow(cm / FullCm, 0.4f), SmallestSize, FullSize);
        var bottom = 0f;
        var top = 1f;
        if (picture.Texture is ImageTexture image)
        {
            (bottom, top) = FishRows(image);
            if (_isInBothArms)
                bottom = (Underside(image, 0.5f - HandDistance / size, bottom) + Underside(image, 0.5f + HandDistance / size, bottom)) / 2;
        }
        _belly = size * (bottom - 0.5f);
        _back = size * (top - 0.5f);
        Owner.Require<SpriteRenderer>().Sprite = picture;
        Owner.LocalScale = new(size * picture.PixelsPerUnit / picture.Area.Width);
        Owner.Active = true;
    }

    protected override void OnLate()
    {
        if (
            _catcher == null
            || HandOf(_catcher, Bone.AccRightPalm, Bone.RightHand) is not { } right
            || HandOf(_catcher, "ACC_LeftPalm", Bone.LeftHand) is not { } left
            || _catcher.GetTransform(Bone.Head) is not { } head
        )
            return;
        var hold = _isInBothArms ? (left.Position + right.Position) / 2 : right.Position;
        hold.Y = Math.Max(hold.Y, _catcher.Owner.Position.Y + LowestHold) - (_isInBothArms ? _belly : float.Lerp(_belly, _back, Grip));
        // The crew faces -Z.
        hold.Z = _isInBothArms ? Math.Min(left.Position.Z, right.Position.Z) - BeforeHands : float.Lerp(hold.Z, head.Position.Z, BehindHand);
        Owner.Position = hold with { Y = Math.Min(hold.Y, head.Position.Y - ChinGap - _back) };
    }

    /// <summary>The palm, or the wrist of a character from a file, which has no points for accessories.</summary>
    private static SceneObject? HandOf(CharacterView catcher, string palm, string wrist)
    {
        var hand = catcher.GetTransform(palm);
        return hand != null ? hand : catcher.GetTransform(wrist);
    }

    /// <summary>The lowest point of the fish at a part of the picture's width, as a part of its height.</summary>
    /// <param name="bottom">That of the whole fish: below it are only sparkles.</param>
    private static float Underside(ImageTexture image, float x, float bottom)
    {
        var column = (int)(Math.Clamp(x, 0, 1) * (image.Width - 1));
        for (var row = (int)(bottom * image.Height); row < image.Height; row++)
            if (image.Pixels[4 * (row * image.Width + column) + 3] > 127)
                return (float)row / image.Height;
        return bottom;
    }

    /// <summary>Where the fish begins and ends in its picture, as parts of the height from below.</summary>
    private static (float Bottom, float Top) FishRows(ImageTexture image)
    {
        var pixels = image.Pixels;
        var first = image.Height;
        var last = 0;
        for (var row = 0; row < image.Height; row++)
        {
            var visible = 0;
            for (var column = 0; column < image.Width; column++)
                if (pixels[4 * (row * image.Width + column) + 3] > 127)
                    visible++;
            if (visible < SparklesPart * image.Width)
                continue;
            first = Math.Min(first, row);
            last = row;
        }
        return first < last ? ((float)first / image.Height, (float)last / image.Height) : (0, 1);
    }
}
