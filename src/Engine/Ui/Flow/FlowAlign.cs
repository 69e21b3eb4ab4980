/*
 * Lists alignment choices; Start, being zero, is the default value.
 */
namespace Engine;

public enum FlowAlign
{
    Start,
    Center,
    End,
    Stretch,
    Between,
}
