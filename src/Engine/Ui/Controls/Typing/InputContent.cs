/*
 * Selects how a field filters typing; Password also masks the text.
 */
namespace Engine;

public enum InputContent
{
    Any,
    Integer,
    Decimal,
    Alphanumeric,
    Email,
    Password,
    Name,
}
