namespace Tesmira.Features;

/// <summary>The ids of the gestures that the program itself lets avatars make, or that have a face of their own.</summary>
public static class Gestures
{
    public const int Clap = 3;
    public const int Gassho = 4;
    public const int VSign = 5;
    public const int ByeBye = 6;
    public const int ThumbsUp = 7;
    public const int Hooray = 8;
    public const int Think = 9;
    public const int Shrug = 10;
    public const int Flex = 11;
    public const int Kiss = 12;
    public const int Hello = 100;
    public const int Marvel = 101;
}
