namespace Engine;

/// <summary>
/// What lies in front of what on the screen, from the scene to the question that stops everything. Every canvas names its layer. Within one,
/// whatever stands later in the scene tree is in front.
/// </summary>
public enum UiLayer
{
    /// <summary>What a game or a world shows over its scene all the time.</summary>
    Game,

    /// <summary>Its cut scenes, and the bar that makes way for them.</summary>
    GameScene,

    /// <summary>The screens that players open in it.</summary>
    GameMenu,

    /// <summary>Rewards and lessons, which come by themselves.</summary>
    GameNotice,

    /// <summary>Hides the game while its scene changes, and counts down.</summary>
    GameCurtain,

    /// <summary>Its questions.</summary>
    GameDialog,

    /// <summary>The windows, the last opened in front.</summary>
    Window,

    /// <summary>Buttons and hints that lie over the window.</summary>
    Controls,

    /// <summary>What the user has opened over both.</summary>
    Panel,

    /// <summary>The reveal of prizes.</summary>
    Reveal,

    /// <summary>Shows that something is loading.</summary>
    Cover,

    /// <summary>Tools of developers.</summary>
    Debug,

    /// <summary>Questions and notices.</summary>
    Dialog,

    /// <summary>The sheets and questions of the host, which lie over the whole view.</summary>
    Host,
}
