/*
 * Reads the beginning of a received command and writes the values of a response in the same marked
 * format, where one byte before each value tells its type. Read takes name, number and text in
 * this order, and each step shortens the same span, so the next one starts where the last one
 * ended. Whatever doesn't match yields an empty text or 0 instead of an exception.
 */
using System.Buffers.Binary;
using System.Text;

namespace Tesmira.LocalServers;

/// <summary>A command of RTMP, of which we need no more than its beginning.</summary>
/// <param name="Number">The response repeats it.</param>
/// <param name="Text">What it is about, such as a stream key; empty when that is not a text.</param>
internal readonly record struct RtmpCommand(string Name, double Number, string Text)
{
    private const byte NumberMark = 0;
    private const byte TextMark = 2;
    private const byte ObjectMark = 3;
    private const byte NullMark = 5;
    private const byte EndMark = 9;

    public static RtmpCommand Read(ReadOnlySpan<byte> bytes)
    {
        var name = TakeText(ref bytes);
        var number = 0d;
        // Mark and number take 9 bytes together. If they are not there, the number stays 0 and
        // nothing is skipped.
        if (bytes is [NumberMark, ..] && bytes.Length > sizeof(double))
        {
            number = BinaryPrimitives.ReadDoubleBigEndian(bytes[1..]);
            bytes = bytes[(1 + sizeof(double))..];
        }
        // Skips the nulls that stand in front of the text, as in a publish command before its
        // stream key.
        bytes = bytes.TrimStart(NullMark);
        return new(name, number, TakeText(ref bytes));
    }

    /// <param name="values">Texts, numbers, null, and the members of an object as a dictionary.</param>
    public static byte[] Write(params ReadOnlySpan<object?> values)
    {
        using var bytes = new MemoryStream();
        foreach (var value in values)
            Write(bytes, value);
        return bytes.ToArray();
    }

    private static void Write(MemoryStream to, object? value)
    {
        switch (value)
        {
            case double number:
                // The first byte stays 0, which is NumberMark.
                Span<byte> digits = stackalloc byte[1 + sizeof(double)];
                BinaryPrimitives.WriteDoubleBigEndian(digits[1..], number);
                to.Write(digits);
                break;
            case string text:
                to.WriteByte(TextMark);
                WriteText(to, text);
                break;
            case Dictionary<string, string> members:
                to.WriteByte(ObjectMark);
                foreach (var (name, member) in members)
                {
                    WriteText(to, name);
                    Write(to, member);
                }
                // An empty name, then the end mark, closes an object: 0, 0, 9.
                WriteText(to, "");
                to.WriteByte(EndMark);
                break;
            // Also reached by an int, so numbers must be passed as double, such as 1d.
            default:
                to.WriteByte(NullMark);
                break;
        }
    }

    private static void WriteText(MemoryStream to, string text)
    {
        var bytes = Encoding.UTF8.GetBytes(text);
        to.Write([(byte)(bytes.Length >> 8), (byte)bytes.Length, .. bytes]);
    }

    private static string TakeText(ref ReadOnlySpan<byte> bytes)
    {
        // For a 7-byte name, the bytes begin with 2, 0, 7 and at least 10 must be there. Otherwise
        // the span is left as it was.
        if (bytes is not [TextMark, var high, var low, ..] || bytes.Length < 3 + (high << 8 | low))
            return "";
        var text = bytes.Slice(3, high << 8 | low);
        bytes = bytes[(3 + text.Length)..];
        return Encoding.UTF8.GetString(text);
    }
}
