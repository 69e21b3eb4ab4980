/*
 * Defines the layers as names for the engine and as numbers for code that needs constants.
 * AppSetup passes Layer.All to the engine's options, and LayerValue repeats each name's position
 * in that list. Nothing here checks that the two agree, so a new layer needs a name, an entry in
 * All and a number. Adding it at the end leaves the existing numbers alone.
 */
namespace Tesmira.Core;

/// <summary>The engine layers of this program, in the order of their numbers.</summary>
public static class Layer
{
    public const string Default = "Default";
    public const string TransparentFX = "TransparentFX";
    /// <summary>
    /// Contains a space, unlike the constant's own name.
    /// </summary>
    public const string IgnoreRaycast = "Ignore Raycast";
    public const string Water = "Water";
    public const string UI = "UI";
    public const string PostProcessing = "PostProcessing";
    public const string Gift = "Gift";
    public const string Pause = "Pause";
    public const string Background = "Background";
    public const string ContentUI = "ContentUI";
    public const string DebugUI = "DebugUI";
    public const string HostAvatar = "HostAvatar";
    public const string MultiGame = "MultiGame";
    public const string World = "World";
    public const string WorldStage = "WorldStage";
    public const string WorldOffscreen = "WorldOffscreen";
    public const string GiftOnly = "GiftOnly";

    /// <summary>
    /// The position is the layer's number: Gift is at index 6, as GiftLayer says. Moving an entry
    /// shifts those after it.
    /// </summary>
    public static IReadOnlyList<string> All { get; } =
    [
        Default,
        TransparentFX,
        IgnoreRaycast,
        Water,
        UI,
        PostProcessing,
        Gift,
        Pause,
        Background,
        ContentUI,
        DebugUI,
        HostAvatar,
        MultiGame,
        World,
        WorldStage,
        WorldOffscreen,
        GiftOnly,
    ];
}

/// <summary>The numbers of the layers.</summary>
public static class LayerValue
{
    public const int DefaultLayer = 0;
    public const int TransparentFXLayer = 1;
    public const int IgnoreRaycastLayer = 2;
    public const int WaterLayer = 3;
    public const int UILayer = 4;
    public const int PostProcessingLayer = 5;
    public const int GiftLayer = 6;
    public const int PauseLayer = 7;
    public const int BackgroundLayer = 8;
    public const int ContentUILayer = 9;
    public const int DebugUILayer = 10;
    public const int HostAvatarLayer = 11;
    public const int MultiGameLayer = 12;
    public const int WorldLayer = 13;
    public const int WorldStageLayer = 14;
    public const int WorldOffscreenLayer = 15;
    public const int GiftOnlyLayer = 16;
    /// <summary>
    /// A mask has one bit per layer, so this is 64, not 6. GiftOnly has bit 16 and isn't included.
    /// </summary>
    public const uint GiftLayerMask = 1u << GiftLayer;
}
