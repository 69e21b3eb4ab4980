namespace Tesmira.Landmarks;

// The face model refines lips and eyes in a second pass. It cuts these regions out with custom operators.
internal sealed partial class OnnxConverter
{
    private const string RegionCrop = "Landmarks2TransformMatrix";
    private const int EyeRimPoints = 16;
    private const int IrisPoints = 5;

    /// <summary>Of the lips, the left eye and the right eye.</summary>
    private IEnumerable<TfLiteOperator> RegionCrops => model.Operators.Where(op => op.CustomName == RegionCrop);

    private string TranslateCustom(TfLiteOperator op) =>
        op.CustomName switch
        {
            RegionCrop => CropMatrix(_values[op.Inputs[0]], CropOptions.Read(op.CustomOptions)),
            "TransformTensorBilinear" => SampleRegion(op),
            "TransformLandmarks" => Transform(
                _graph.Concat(2, _values[op.Inputs[0]], Points(Shape(op.Inputs[0])[1], _ => [0, 1])),
                _values[op.Inputs[1]]
            ),
            _ => throw new NotSupportedException($"TFLite operator {op.CustomName}"),
        };

    /// <summary>Samples the feature map where the matrix sends the centre of each pixel of the crop.</summary>
    private string SampleRegion(TfLiteOperator op)
    {
        var map = Shape(op.Inputs[0]);
        var height = Shape(op.Output)[1];
        var width = Shape(op.Output)[2];
        var centres = Transform(Points(height * width, i => [i % width + 0.5f, i / width + 0.5f, 0, 1]), _values[op.Inputs[1]]);
        var grid = Op("Sub", Op("Mul", centres, _graph.Floats([2f / map[2], 2f / map[1]], 2)), _graph.Floats([1]));
        return _graph.Node("GridSample", [_values[op.Inputs[0]], _graph.Reshape(grid, 1, height, width, 2)], ("align_corners", 0));
    }

    /// <summary>The 4 × 4 matrix from the pixels of a crop to the feature map: a box around the region, level with two of its points.</summary>
    private string CropMatrix(string landmarks, CropOptions crop)
    {
        var points = _graph.Reshape(_graph.Slice(landmarks, 2, 0, 2), -1, 2);
        var across = Op("Sub", _graph.Rows(points, crop.Right), _graph.Rows(points, crop.Left));
        var direction = Op("Div", across, _graph.Reduce("ReduceL2", across, 1));
        var cosine = _graph.Slice(direction, 1, 0, 1);
        var sine = _graph.Slice(direction, 1, 1, 2);
        var rotation = Op("Add", Op("Mul", cosine, _graph.Floats([1, 0, 0, 1], 2, 2)), Op("Mul", sine, _graph.Floats([0, -1, 1, 0], 2, 2)));
        var level = Op("MatMul", _graph.Rows(points, crop.Region), rotation);
        var max = _graph.Reduce("ReduceMax", level, 0);
        var min = _graph.Reduce("ReduceMin", level, 0);
        var centre = Op("MatMul", rotation, _graph.Transpose(Op("Mul", Op("Add", max, min), _graph.Floats([0.5f])), 1, 0));
        var pixel = Op("Mul", Op("Sub", max, min), _graph.Floats([crop.ScaleX / crop.Width, crop.ScaleY / crop.Height], 1, 2));
        var axes = Op("Mul", rotation, pixel);
        var origin = Op("Sub", centre, Op("MatMul", axes, _graph.Floats([crop.Width / 2f, crop.Height / 2f], 2, 1)));
        var upperRows = _graph.Concat(1, axes, _graph.Floats([0, 0], 2, 1), origin);
        return _graph.Reshape(_graph.Concat(0, upperRows, _graph.Floats([0, 0, 1, 0, 0, 0, 0, 1], 2, 4)), 1, 4, 4);
    }

    /// <summary>The output "points": the mesh with the finer lips and eyes laid over it, then the irises, as deep as their eyes' rims.</summary>
    private void OutputRefinedMesh()
    {
        var mesh = Result("output_mesh_identity", 3);
        var flat = _graph.Slice(mesh, 1, 0, 2);
        var depth = _graph.Slice(mesh, 1, 2, 3);
        var irises = new List<string>();
        foreach (var (name, op) in ((string[])["lips", "left_eye", "right_eye"]).Zip(RegionCrops))
        {
            var region = CropOptions.Read(op.CustomOptions).Region;
            flat = Op("ScatterND", flat, _graph.Reshape(_graph.Ints(region), -1, 1), Result($"output_{name}", 2));
            if (name == "lips")
                continue;
            var rim = _graph.Reduce("ReduceMean", _graph.Rows(depth, region[..EyeRimPoints]), 0);
            irises.Add(_graph.Concat(1, Result($"output_{name.Replace("eye", "iris")}", 2), Op("Expand", rim, _graph.Ints(IrisPoints, 1))));
        }
        _graph.Output("points", _graph.Concat(0, [_graph.Concat(1, flat, depth), .. irises]), [FaceLandmarker.PointCount, 3]);

        string Result(string name, int columns) =>
            _graph.Reshape(_values[model.Outputs.First(output => model.Tensors[output].Name == name)], -1, columns);
    }

    /// <summary>X and Y of homogeneous points after a matrix.</summary>
    private string Transform(string points, string matrix) => _graph.Slice(Op("MatMul", points, _graph.Transpose(matrix, 0, 2, 1)), 2, 0, 2);

    private string Points(int count, Func<int, float[]> point) =>
        _graph.Floats([.. Enumerable.Range(0, count).SelectMany(point)], 1, count, point(0).Length);

    private string Op(string op, params string[] inputs) => _graph.Node(op, inputs);

    private sealed record CropOptions(int Left, int Height, int Width, int Right, float ScaleX, float ScaleY, int[] Region)
    {
        /// <summary>
        /// From a FlexBuffers map, whose values of four bytes each are sorted by the names of their keys. The format stores positions as offsets
        /// backwards, beginning at the end, and the length of a list before the list.
        /// </summary>
        public static CropOptions Read(byte[] map)
        {
            var root = map.Length - 2 - map[^1];
            var values = root - map[root];
            var list = values + 24 - Int(6);
            int[] region = [.. Enumerable.Range(0, BitConverter.ToUInt16(map, list - 2)).Select(i => BitConverter.ToUInt16(map, list + 2 * i))];
            return new CropOptions(Int(0), Int(1), Int(2), Int(3), Float(4), Float(5), region);

            int Int(int index) => BitConverter.ToInt32(map, values + 4 * index);
            float Float(int index) => BitConverter.ToSingle(map, values + 4 * index);
        }
    }
}
