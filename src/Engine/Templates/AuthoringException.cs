namespace Engine;

/// <summary>A slip in an XML file that ends its reading. The reader's caller knows the file and reports it.</summary>
internal sealed class AuthoringException(int line, string message) : FormatException(message)
{
    public int Line => line;
}
