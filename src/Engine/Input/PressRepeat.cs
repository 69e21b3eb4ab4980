namespace Engine;

/// <summary>How soon a press follows another at the same place.</summary>
internal enum PressRepeat
{
    None,

    /// <summary>
    /// The mouse has stayed there. The user may have clicked again because what they clicked was still there, such as a dialog that fades, or because
    /// what it opens was slow to come.
    /// </summary>
    Impatient,

    /// <summary>It is the second press of a double click.</summary>
    Double,
}
