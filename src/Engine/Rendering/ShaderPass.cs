namespace Engine;

/// <summary>One way in which a shader draws a surface, with the fixed settings of the graphics card that go with it.</summary>
internal sealed record ShaderPass(string Name, CullMode Cull, BlendMode Blend, DepthMode Depth, StencilMode Mark)
{
    /// <summary>Whether it draws the outline of an object. Small objects have none.</summary>
    public bool IsOutline { get; } = Name == "Outline";

    /// <summary>Whether it covers what lies behind it, and nothing else. Then it doesn't matter what is drawn first.</summary>
    public bool IsPlain => (Blend, Mark, Depth) == (BlendMode.Off, StencilMode.Off, DepthMode.On);
}

/// <summary>Which side of a triangle is left out (face culling).</summary>
internal enum CullMode
{
    Back,
    Front,
    Off,
}

/// <summary>How the drawn colour blends with the one behind it.</summary>
internal enum BlendMode
{
    Off,
    Alpha,
    Add,
    Multiply,
}

/// <summary>What the pass does with the depth buffer.</summary>
internal enum DepthMode
{
    /// <summary>Draws what is in front, and writes its own depth.</summary>
    On,

    /// <summary>Draws what is in front.</summary>
    Test,

    /// <summary>Draws what is hidden.</summary>
    Behind,
    Off,
}

/// <summary>What the pass does with the stencil: pixels can be marked, for passes that draw only on a certain surface.</summary>
internal enum StencilMode
{
    Off,

    /// <summary>Marks the pixels that it draws.</summary>
    Mark,

    /// <summary>Removes the mark from the pixels that it draws.</summary>
    Unmark,

    /// <summary>Draws on marked pixels only, each of them once.</summary>
    Marked,

    /// <summary>Marks the pixels that it draws with the number of the <see cref="Renderer.Limb"/>.</summary>
    Limb,

    /// <summary>
    /// For an outline that also shows where two limbs sink into each other: over another limb, the shell shows its outer side, too.
    /// </summary>
    Over,
}
