namespace Tesmira.Landmarks;

/// <summary>The graph in a TFLite file. Operators, inputs and outputs refer to tensors by index.</summary>
internal sealed class TfLiteModel
{
    public TfLiteModel(byte[] file)
    {
        var model = FlatTable.Root(file);
        var codes = model.Tables(1);
        var graph = model.Tables(2)[0];
        var buffers = model.Tables(4);
        Tensors =
        [
            .. graph.Tables(0).Select(t => new TfLiteTensor(t.Text(3), t.Vector<int>(0), t.Byte(1), buffers[t.Int(2)].Vector<byte>(0), t.Table(6))),
        ];
        Inputs = graph.Vector<int>(1);
        Outputs = graph.Vector<int>(2);
        Operators = [.. graph.Tables(3).Select(entry => ReadOperator(entry, codes[entry.Int(0)]))];
    }

    public TfLiteTensor[] Tensors { get; }
    public TfLiteOperator[] Operators { get; }
    public int[] Inputs { get; }
    public int[] Outputs { get; }

    private static TfLiteOperator ReadOperator(FlatTable entry, FlatTable code) =>
        new(
            // The first field has one byte. Codes that are too large for it are in a later one.
            (OperatorCode)Math.Max(code.Byte(0), code.Int(3)),
            code.Text(1),
            entry.Vector<int>(1),
            entry.Vector<int>(2)[0],
            entry.Table(4),
            entry.Vector<byte>(5)
        );
}

/// <param name="Options">Its fields are identified by their numbers in the schema, which differ from operator to operator.</param>
internal sealed record TfLiteOperator(OperatorCode Code, string CustomName, int[] Inputs, int Output, FlatTable? Options, byte[] CustomOptions);

/// <summary>The operators that our models use.</summary>
internal enum OperatorCode
{
    Add = 0,
    AveragePool = 1,
    Concatenation = 2,
    Conv = 3,
    DepthwiseConv = 4,
    DepthToSpace = 5,
    Dequantize = 6,
    FullyConnected = 9,
    Logistic = 14,
    MaxPool = 17,
    Mul = 18,
    Relu = 19,
    Relu6 = 21,
    Reshape = 22,
    ResizeBilinear = 23,
    Custom = 32,
    Pad = 34,
    Mean = 40,
    Sub = 41,
    StridedSlice = 45,
    PRelu = 54,
    Densify = 124,
}
