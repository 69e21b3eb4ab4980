/*
 * Translates the operators of a TFLite model that the wanted outputs need into nodes of an ONNX
 * graph, and returns the file's bytes. Convert searches backwards from those outputs, then runs
 * Translate forwards in the model's order. Translate picks a method by operator code, and the name
 * it returns goes into _values, where later operators look up their inputs. Shapes and axis
 * numbers stay in TFLite's order even though the four-dimensional values are channels first, so
 * code that combines the two must reorder one of them. The graph grows with each call, so use a
 * new instance for each conversion.
 */
namespace Tesmira.Landmarks;

/// <summary>
/// Turns a TFLite graph of floats into ONNX. Inside, images have their channels first, as ONNX wants them; inputs and outputs keep
/// them last.
/// </summary>
internal sealed partial class OnnxConverter(TfLiteModel model)
{
    /// <summary>
    /// Entry i is the TFLite axis that becomes axis i: [1, 192, 128, 3] turns into [1, 3, 192,
    /// 128]. ChannelsLast is the inverse.
    /// </summary>
    private static readonly int[] ChannelsFirst = [0, 3, 1, 2];
    private static readonly int[] ChannelsLast = [0, 2, 3, 1];
    private readonly OnnxGraph _graph = new();

    /// <summary>The ONNX value of each tensor that has been computed so far.</summary>
    private readonly Dictionary<int, string> _values = [];

    /// <summary>Constants that an operator only unpacks.</summary>
    private readonly Dictionary<int, float[]> _unpacked = [];

    /// <summary>Returns the file of a model that computes these tensors, without the operators that they do not need.</summary>
    public byte[] Convert(int[] outputs)
    {
        foreach (var input in model.Inputs)
            _values[input] = ToChannelsFirst(_graph.Input(model.Tensors[input].Name, Shape(input)), input);
        var needed = outputs.ToHashSet();
        // The filter must stay lazy: it tests an operator after the loop has added the inputs of
        // those behind it. Going backwards, an operator's consumers have been seen before the
        // operator itself.
        foreach (var op in Enumerable.Reverse(model.Operators).Where(op => needed.Contains(op.Output)))
            needed.UnionWith(op.Inputs);
        // Unpacked constants get no node. They wait as plain numbers until an operator writes them
        // as weights in its own layout, and a Dequantize after a Densify finds them through
        // Floats.
        foreach (var op in model.Operators.Where(op => needed.Contains(op.Output)))
            if (op.Code is OperatorCode.Dequantize or OperatorCode.Densify)
                _unpacked[op.Output] = Floats(op.Inputs[0]);
            else
                _values[op.Output] = Translate(op);
        foreach (var output in outputs)
            _graph.Output(model.Tensors[output].Name, ToChannelsLast(output), Shape(output));
        // Must follow the loop, since it reads the finished tensors from _values.
        if (RegionCrops.Any())
            OutputRefinedMesh();
        return _graph.ToFile();
    }

    private string Translate(TfLiteOperator op)
    {
        var input = op.Inputs[0];
        var options = op.Options!;
        var shape = Shape(op.Output);
        // Reshape goes through channels last because it keeps the order of the elements, and
        // channels first would deal them out differently. DepthToSpace needs "DCR", as TFLite
        // stores the output channels of one block position side by side.
        return op.Code switch
        {
            OperatorCode.Conv or OperatorCode.DepthwiseConv => Convolve(op),
            OperatorCode.MaxPool or OperatorCode.AveragePool => Pool(op),
            OperatorCode.Add or OperatorCode.Mul or OperatorCode.Sub => Activate(op.Options?.Byte(0) ?? 0, Elementwise(op)),
            OperatorCode.PRelu => Elementwise(op),
            OperatorCode.Relu => Activate(1, _values[input]),
            OperatorCode.Relu6 => Activate(3, _values[input]),
            OperatorCode.Logistic => _graph.Node("Sigmoid", [_values[input]]),
            OperatorCode.Pad => Pad(input, Ints(op.Inputs[1])),
            OperatorCode.Concatenation => Activate(
                options.Byte(1),
                _graph.Concat(Axis(options.Int(0), input), Array.ConvertAll(op.Inputs, tensor => _values[tensor]))
            ),
            OperatorCode.ResizeBilinear => Resize(op),
            OperatorCode.DepthToSpace => _graph.Node("DepthToSpace", [_values[input]], ("blocksize", options.Int(0)), ("mode", "DCR")),
            OperatorCode.Mean => _graph.Node(
                "ReduceMean",
                [_values[input]],
                ("axes", Array.ConvertAll(Ints(op.Inputs[1]), axis => Axis(axis, input))),
                ("keepdims", options.Byte(0))
            ),
            OperatorCode.FullyConnected => Connect(op),
            OperatorCode.Reshape => ToChannelsFirst(_graph.Reshape(ToChannelsLast(input), shape), op.Output),
            OperatorCode.StridedSlice => Slice(op),
            OperatorCode.Custom => TranslateCustom(op),
            _ => throw new NotSupportedException($"TFLite operator {op.Code}"),
        };
    }

    private string Convolve(TfLiteOperator op)
    {
        var options = op.Options!;
        var isDepthwise = op.Code == OperatorCode.DepthwiseConv;
        var kernel = Shape(op.Inputs[1]);
        // The options of a depthwise convolution have one field more before these.
        var offset = isDepthwise ? 1 : 0;
        int[] size = [kernel[1], kernel[2]];
        // The options name width before height, and ONNX wants height first.
        int[] dilations = [options.Int(5 + offset, 1), options.Int(4 + offset, 1)];
        // ONNX wants [outputs, inputs per group, height, width]. A depthwise kernel of [1, 3, 3,
        // 32] becomes [32, 1, 3, 3], which fits one group per input channel.
        var weights = Transposed(Floats(op.Inputs[1]), kernel, isDepthwise ? [3, 0, 1, 2] : ChannelsFirst);
        // The bias is optional: a missing third input or a negative index leaves it out of the
        // node.
        string[] bias = op.Inputs is [_, _, >= 0 and var tensor] ? [_graph.Floats(Floats(tensor), Shape(op.Output)[3])] : [];
        var result = _graph.Node(
            "Conv",
            [_values[op.Inputs[0]], weights, .. bias],
            [.. Window(op, size, dilations), ("dilations", dilations), ("group", isDepthwise ? Shape(op.Inputs[0])[3] : 1)]
        );
        return Activate(options.Byte(3 + offset), result);
    }

    /// <summary>
    /// The name of the enum member doubles as ONNX's operator name, here and in Elementwise, so
    /// renaming one changes the file.
    /// </summary>
    private string Pool(TfLiteOperator op) =>
        Activate(op.Options!.Byte(5), _graph.Node($"{op.Code}", [_values[op.Inputs[0]]], Window(op, [op.Options.Int(4), op.Options.Int(3)], [1, 1])));

    /// <summary>Size, strides and padding of a sliding window. "Same" padding puts the odd pixel at the end.</summary>
    private (string, object)[] Window(TfLiteOperator op, int[] size, int[] dilations)
    {
        int[] strides = [op.Options!.Int(2), op.Options.Int(1)];
        var (rows, columns) = op.Options.Byte(0) == 0 ? (Padding(0), Padding(1)) : (0, 0);
        // ONNX lists the padding before all axes first, then the padding after them: top, left,
        // bottom, right.
        return [("kernel_shape", size), ("strides", strides), ("pads", new[] { rows / 2, columns / 2, rows - rows / 2, columns - columns / 2 })];

        // The padding that makes the last window end on the image. From 128 to 64 pixels with size
        // 3 and stride 2, it is 63 * 2 + 2 + 1 - 128 = 1, split into 0 before and 1 after. With
        // size 1 the sum is -1, hence the lower limit of 0.
        int Padding(int axis) =>
            Math.Max(0, (Shape(op.Output)[axis + 1] - 1) * strides[axis] + (size[axis] - 1) * dilations[axis] + 1 - Shape(op.Inputs[0])[axis + 1]);
    }

    private string Elementwise(TfLiteOperator op)
    {
        return _graph.Node($"{op.Code}", [Operand(op.Inputs[0]), Operand(op.Inputs[1])]);

        // A tensor without a value is a constant. Broadcasting lines up the last axes, so beside
        // an image [32] is first widened to [1, 1, 1, 32] and then turned to [1, 32, 1, 1];
        // otherwise it would meet the width.
        string Operand(int tensor) =>
            _values.TryGetValue(tensor, out var value) ? value
            : IsImage(op.Output) ? Transposed(Floats(tensor), [.. Enumerable.Repeat(1, 4 - Shape(tensor).Length), .. Shape(tensor)], ChannelsFirst)
            : _graph.Floats(Floats(tensor), Shape(tensor));
    }

    private string Pad(int input, int[] pairs)
    {
        // TFLite gives a pair of before and after for each axis; ONNX wants all the befores, then
        // all the afters, in the order of the value's own axes.
        var axes = IsImage(input) ? ChannelsFirst : Enumerable.Range(0, Shape(input).Length);
        return _graph.Node(
            "Pad",
            [_values[input], _graph.Ints([.. axes.Select(axis => pairs[2 * axis]), .. axes.Select(axis => pairs[2 * axis + 1])])]
        );
    }

    private string Resize(TfLiteOperator op)
    {
        var size = _graph.Ints(Array.ConvertAll(ChannelsFirst, axis => Shape(op.Output)[axis]));
        var mode =
            op.Options!.Byte(3) != 0 ? "half_pixel"
            : op.Options.Byte(2) != 0 ? "align_corners"
            : "asymmetric";
        // The empty names skip the optional region and scales, so that the size lands in fourth
        // place.
        return _graph.Node("Resize", [_values[op.Inputs[0]], "", "", size], ("mode", "linear"), ("coordinate_transformation_mode", mode));
    }

    private string Connect(TfLiteOperator op)
    {
        var shape = Shape(op.Inputs[1]);
        // Flattened with channels last, so that each element meets its own weight. The weights are
        // [outputs, inputs], hence "transB".
        var rows = _graph.Reshape(ToChannelsLast(op.Inputs[0]), -1, shape[1]);
        var weights = _graph.Floats(Floats(op.Inputs[1]), shape);
        var bias = _graph.Floats(Floats(op.Inputs[2]), shape[0]);
        return Activate(op.Options!.Byte(0), _graph.Node("Gemm", [rows, weights, bias], ("transB", 1)));
    }

    private string Slice(TfLiteOperator op)
    {
        var starts = Ints(op.Inputs[1]);
        var steps = Ints(op.Inputs[3]);
        // Derived from the output's shape, not from the operator's own ends: start 2, size 3 and
        // step 2 give 8, which takes 2, 4 and 6. The output must therefore keep the input's axes.
        var ends = _graph.Ints([.. starts.Select((start, axis) => start + Shape(op.Output)[axis] * steps[axis])]);
        var axes = _graph.Ints([.. Enumerable.Range(0, starts.Length)]);
        return ToChannelsFirst(_graph.Node("Slice", [ToChannelsLast(op.Inputs[0]), _graph.Ints(starts), ends, axes, _graph.Ints(steps)]), op.Output);
    }

    /// <summary>Many operators of TFLite apply an activation to their result, and identify it by a number.</summary>
    private string Activate(int activation, string value) =>
        activation switch
        {
            0 => value,
            1 => _graph.Node("Relu", [value]),
            3 => _graph.Node("Clip", [value, _graph.Floats([0]), _graph.Floats([6])]),
            _ => throw new NotSupportedException($"TFLite activation {activation}"),
        };

    /// <summary>A four-dimensional constant, with its axes in another order.</summary>
    private string Transposed(float[] values, int[] shape, int[] axes)
    {
        int[] strides = [shape[1] * shape[2] * shape[3], shape[2] * shape[3], shape[3], 1];
        var result = new float[values.Length];
        for (var i = 0; i < result.Length; i++)
        {
            var from = 0;
            var rest = i;
            // Splits i into one index per axis, the fastest first. For [1, 2, 2, 3] to channels
            // first, i = 5 is column 1, row 0, channel 1, so it reads from 3 + 0 + 1 = 4.
            foreach (var axis in axes.Reverse())
            {
                from += rest % shape[axis] * strides[axis];
                rest /= shape[axis];
            }
            result[i] = values[from];
        }
        return _graph.Floats(result, Array.ConvertAll(axes, axis => shape[axis]));
    }

    private int[] Shape(int tensor) => model.Tensors[tensor].Shape;

    private bool IsImage(int tensor) => Shape(tensor).Length == 4;

    private int[] Ints(int tensor) => model.Tensors[tensor].Ints();

    private float[] Floats(int tensor) => _unpacked.GetValueOrDefault(tensor) ?? model.Tensors[tensor].Floats();

    /// <summary>
    /// Negative axes count from the end: -1 becomes 3, the channels, which are axis 1 inside.
    /// </summary>
    private int Axis(int axis, int tensor) => IsImage(tensor) ? Array.IndexOf(ChannelsFirst, (axis + 4) % 4) : axis;

    private string ToChannelsFirst(string value, int tensor) => IsImage(tensor) ? _graph.Transpose(value, ChannelsFirst) : value;

    private string ToChannelsLast(int tensor) => IsImage(tensor) ? _graph.Transpose(_values[tensor], ChannelsLast) : _values[tensor];
}
