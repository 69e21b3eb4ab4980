namespace Engine;

/// <summary>One way in which a shader draws a surface, with the fixed settings of the graphics card that go with it.</summary>
internal sealed record ShaderPass(string Name, CullMode Cull, BlendMode Blend, DepthMode Depth, MarkMode Mark);

/// <summary>Which side of a triangle is left out.</summary>
internal enum CullMode
{
    Back,
    Front,
    Off,
}

/// <summary>How the drawn colour joins what is there.</summary>
internal enum BlendMode
{
    Off,
    Alpha,
    Add,
    Multiply,
}

/// <summary>What the pass does with the distances of what is there.</summary>
internal enum DepthMode
{
    /// <summary>Draws what is in front, and leaves its own distance.</summary>
    On,

    /// <summary>Draws what is in front.</summary>
    Test,

    /// <summary>Draws what is hidden.</summary>
    Behind,
    Off,
}

/// <summary>Pixels can be marked, for passes that draw only on a certain surface.</summary>
internal enum MarkMode
{
    Off,

    /// <summary>Marks the pixels that it draws.</summary>
    Mark,

    /// <summary>Takes the mark from the pixels that it draws.</summary>
    Unmark,

    /// <summary>Draws on marked pixels only, each of them once.</summary>
    Marked,
}
