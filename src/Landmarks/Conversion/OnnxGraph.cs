/*
 * Builds an ONNX model in memory as nested protocol buffer messages. Methods that add a node or a
 * constant append it to one graph message and return a name, which later calls take as input;
 * nodes thus land in the order of the calls, and ONNX requires producers before consumers. ToFile
 * wraps the graph with its versions. Call it once and last, since it also adds to the graph.
 */
using System.Runtime.InteropServices;
using System.Text;

namespace Tesmira.Landmarks;

/// <summary>Writes an ONNX file node by node. Nodes refer to values by name. The numbers below are those of the fields in onnx.proto.</summary>
internal sealed class OnnxGraph
{
    private const int FloatType = 1;
    private const int Int64Type = 7;
    private const int IrVersion = 8;
    /// <summary>
    /// Tied to the form of the nodes: from set 18 on, the reductions take their axes as an input,
    /// not as the attribute written here.
    /// </summary>
    private const int OperatorSet = 17;
    private readonly Message _graph = new();
    private int _nameCount;

    /// <summary>Adds a node and returns the name of its result.</summary>
    public string Node(string op, string[] inputs, params (string Name, object Value)[] attributes) => Write(op, inputs, NewName(), attributes);

    /// <summary>
    /// Without a shape the constant is a scalar, as the limits of "Clip" must be.
    /// </summary>
    public string Floats(float[] values, params int[] shape) => Constant(FloatType, shape, MemoryMarshal.AsBytes<float>(values));

    public string Ints(params int[] values) =>
        Constant(Int64Type, [values.Length], MemoryMarshal.AsBytes<long>(Array.ConvertAll(values, value => (long)value)));

    public string Reshape(string value, params int[] shape) => Node("Reshape", [value, Ints(shape)]);

    public string Transpose(string value, params int[] axes) => Node("Transpose", [value], ("perm", axes));

    public string Slice(string value, int axis, int start, int end) => Node("Slice", [value, Ints(start), Ints(end), Ints(axis)]);

    public string Concat(int axis, params string[] values) => Node("Concat", values, ("axis", axis));

    public string Rows(string value, params int[] rows) => Node("Gather", [value, Ints(rows)], ("axis", 0));

    /// <summary>
    /// The reduced axis stays with size 1, ONNX's default, so the result still broadcasts against
    /// the value.
    /// </summary>
    public string Reduce(string op, string value, int axis) => Node(op, [value], ("axes", new[] { axis }));

    public string Input(string name, int[] shape)
    {
        _graph.Add(11, ValueInfo(name, shape));
        return name;
    }

    /// <summary>
    /// The value already has a generated name, so an "Identity" node passes it on under the public
    /// one.
    /// </summary>
    public void Output(string name, string value, int[] shape) => _graph.Add(12, ValueInfo(Write("Identity", [value], name, []), shape));

    public byte[] ToFile() => new Message().Add(1, IrVersion).Add(7, _graph.Add(2, "model")).Add(8, new Message().Add(2, OperatorSet)).Bytes;

    private string NewName() => $"v{_nameCount++}";

    private string Write(string op, string[] inputs, string output, (string Name, object Value)[] attributes)
    {
        var node = inputs.Aggregate(new Message(), (message, input) => message.Add(1, input)).Add(2, output).Add(4, op);
        foreach (var (name, value) in attributes)
        {
            // Each attribute carries its value and, in field 20, the code of its type. A value
            // that is neither a number, a string nor an int[] fails in the cast.
            var attribute = value switch
            {
                int number => new Message().Add(3, number).Add(20, 2),
                string text => new Message().Add(4, text).Add(20, 3),
                _ => ((int[])value).Aggregate(new Message(), (message, number) => message.Add(8, number)).Add(20, 7),
            };
            node.Add(5, attribute.Add(1, name));
        }
        _graph.Add(1, node);
        return output;
    }

    /// <summary>
    /// The data is copied as it lies in memory, while ONNX expects little-endian, so the machine
    /// must be little-endian too.
    /// </summary>
    private string Constant(int type, int[] shape, ReadOnlySpan<byte> data)
    {
        var name = NewName();
        _graph.Add(5, shape.Aggregate(new Message(), (tensor, size) => tensor.Add(1, size)).Add(2, type).Add(8, name).Add(9, data));
        return name;
    }

    private static Message ValueInfo(string name, int[] shape)
    {
        // Each size sits in a message of its own, since ONNX also allows named dimensions.
        var dimensions = shape.Aggregate(new Message(), (message, size) => message.Add(1, new Message().Add(1, size)));
        return new Message().Add(1, name).Add(2, new Message().Add(1, new Message().Add(1, FloatType).Add(2, dimensions)));
    }

    /// <summary>A protocol buffer of numbers and byte strings.</summary>
    private sealed class Message
    {
        private readonly BinaryWriter _writer = new(new MemoryStream());

        public byte[] Bytes => ((MemoryStream)_writer.BaseStream).ToArray();

        public Message Add(int field, long number)
        {
            // A key is the field's number shifted by three bits, plus the kind of value: 0 for a
            // number, 2 for bytes with their length in front. Field 5 with bytes gives 5 * 8 + 2 =
            // 42.
            _writer.Write7BitEncodedInt(field << 3);
            _writer.Write7BitEncodedInt64(number);
            return this;
        }

        public Message Add(int field, ReadOnlySpan<byte> bytes)
        {
            _writer.Write7BitEncodedInt(field << 3 | 2);
            _writer.Write7BitEncodedInt(bytes.Length);
            _writer.Write(bytes);
            return this;
        }

        public Message Add(int field, string text) => Add(field, Encoding.UTF8.GetBytes(text));

        /// <summary>
        /// Copies the inner message as it is now; what is added to it later is lost.
        /// </summary>
        public Message Add(int field, Message inner) => Add(field, inner.Bytes);
    }
}
