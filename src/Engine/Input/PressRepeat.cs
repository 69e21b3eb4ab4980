namespace Engine;

/// <summary>How soon a press follows another at the same place.</summary>
internal enum PressRepeat
{
    None,

    /// <summary>The user has clicked again because what they clicked was still there, such as a dialog that fades.</summary>
    Impatient,

    /// <summary>It is the second press of a double click.</summary>
    Double,
}
